/*
 * Builds the drawing tree from bytes or from XML that is already parsed. Bytes are unpacked if
 * need be, checked to be UTF-8, parsed and passed to the other overload, each step with its own
 * context for errors.
 */
#include "document/markup/parse.h"

#include <utility>

#include "base/encodings/compression.h"
#include "base/error.h"
#include "base/text/unicode.h"

namespace purnel {

namespace {

/// More than any drawing needs, and little enough to keep a small file from filling the memory.
constexpr std::size_t most_svg_bytes = std::size_t{256} << 20;

bool is_gzip(ByteView bytes) {
  // No UTF-8 text is mistaken for gzip: 0x8b can't follow 0x1f in it.
  return bytes.size() >= 2 && bytes[0] == 0x1f && bytes[1] == 0x8b;
}

}  // namespace

bool may_hold_pictures(std::string_view text) {
  return text.find("image") != std::string_view::npos || text.find("feImage") != std::string_view::npos;
}

std::shared_ptr<const SvgTree> parse_svg_tree(ByteView bytes) {
  // Declared out here because `bytes`, and then `text`, look into it after the unpacking.
  Bytes unpacked;
  if (is_gzip(bytes)) {
    unpacked = with_context("decompressing SVG", [&] { return gunzip(bytes, most_svg_bytes); });
    bytes = unpacked;
  }
  std::string_view text = as_text(bytes);
  // A guess from the text alone, which only chooses the wording of errors.
  bool pictures = may_hold_pictures(text);
  if (!is_utf8(text))
    throw Error(pictures ? "SVG must be UTF-8 XML" : "parsing SVG", Error("it isn't UTF-8"));
  auto xml = with_context(pictures ? "sanitizing SVG images" : "parsing SVG",
                          [&] { return std::make_shared<const XmlDocument>(XmlDocument::parse(text)); });
  return parse_svg_tree(std::move(xml));
}

std::shared_ptr<const SvgTree> parse_svg_tree(std::shared_ptr<const XmlDocument> xml) {
  return with_context("parsing SVG",
                      [&] { return std::make_shared<const SvgTree>(SvgTree::build(std::move(xml))); });
}

}  // namespace purnel
