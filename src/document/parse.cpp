#include "document/parse.h"

#include <utility>

#include "base/compression.h"
#include "base/error.h"
#include "base/unicode.h"

namespace purnel {

namespace {

/// More than any drawing needs, and little enough to keep a small file from filling the memory.
constexpr std::size_t most_svg_bytes = std::size_t{256} << 20;

bool is_gzip(ByteView bytes) {
  return bytes.size() >= 2 && bytes[0] == 0x1f && bytes[1] == 0x8b;
}

}  // namespace

std::shared_ptr<const SvgTree> parse_svg_tree(ByteView bytes) {
  Bytes unpacked;
  if (is_gzip(bytes)) {
    unpacked = with_context("decompressing SVG", [&] { return gunzip(bytes, most_svg_bytes); });
    bytes = unpacked;
  }
  if (!is_utf8(as_text(bytes))) throw Error("SVG must be UTF-8 XML");
  return with_context("parsing SVG", [&] {
    auto xml = std::make_shared<const XmlDocument>(XmlDocument::parse(as_text(bytes)));
    return std::make_shared<const SvgTree>(SvgTree::build(std::move(xml)));
  });
}

std::shared_ptr<const SvgTree> parse_svg_tree(std::shared_ptr<const XmlDocument> xml) {
  return with_context("parsing SVG",
                      [&] { return std::make_shared<const SvgTree>(SvgTree::build(std::move(xml))); });
}

}  // namespace purnel
