#pragma once

#include <concepts>
#include <exception>
#include <string>
#include <utility>
#include <vector>

namespace purnel {

/// What went wrong, in one sentence that a user can act on, with the causes under it.
///
/// Every caller that knows what was being done when it happened adds that: see `with_context`.
class Error : public std::exception {
 public:
  explicit Error(std::string message) : message_(std::move(message)) {}

  /// The same fault seen from further away: `cause` and all its causes come under `message`.
  Error(std::string message, const Error& cause);

  const char* what() const noexcept override { return message_.c_str(); }
  const std::string& message() const { return message_; }

  /// From the nearest cause to the first one.
  const std::vector<std::string>& causes() const { return causes_; }

 private:
  std::string message_;
  std::vector<std::string> causes_;
};

/// Runs `work`; an `Error` out of it goes on as the cause of one that says what was being done
/// ("reading logo.svg"). `context` is a text, or a function that makes it only when it is needed.
template <class Context, class Work>
decltype(auto) with_context(const Context& context, Work&& work) {
  try {
    return std::forward<Work>(work)();
  } catch (const Error& error) {
    if constexpr (std::invocable<const Context&>) {
      throw Error(context(), error);
    } else {
      throw Error(std::string(context), error);
    }
  }
}

/// The text that ends a failed run on standard error, without its last line break.
std::string error_report(const Error& error);

}  // namespace purnel
