/*
 * Turns a CSE file into a design: the manifest names the DST, the palette and the threads' files,
 * and the archive hands them over. `ThreadColors` works out the colours beforehand, and `read_dst`
 * then asks it which one applies to a stitch. A bad manifest or missing stitches end the reading
 * with an `Error`, while a palette or thread file that can't be read costs its colours and no
 * more. The palette remembers whether a gradient was met, so the warning has to come after the
 * threads are read.
 */
#include "formats/cse/cse.h"

#include <algorithm>

#include "base/encodings/xml.h"
#include "base/error.h"
#include "base/text/unicode.h"
#include "formats/cse/cse_archive.h"
#include "formats/cse/cse_colors.h"
#include "formats/cse/cse_xml.h"
#include "formats/dst.h"

namespace purnel {

namespace {

using Member = CseArchive::Member;

XmlDocument read_manifest(CseArchive& archive) {
  const Member* member = archive.find("Manifest.xml");
  if (!member) throw Error("not a Coloreel CSE file (it has no Manifest.xml)");
  std::string text = archive.read_text(*member);
  try {
    return parse_cse_xml(text);
  } catch (const Error& error) {
    throw Error("the CSE file's Manifest.xml can't be read: " + error.message());
  }
}

/// The member that the manifest names in the element `name`; null when it doesn't or there is none.
const Member* named_member(const CseArchive& archive, const CseElement& manifest, std::string_view name) {
  std::optional<std::string_view> file = manifest.text_of(name);
  return file ? archive.find(*file) : nullptr;
}

// Falls back on the first member ending in .dst when the manifest names no file or one that the
// archive doesn't have.
const Member& stitches_member(const CseArchive& archive, const CseElement& manifest) {
  if (const Member* member = named_member(archive, manifest, "StitchData")) return *member;
  for (const Member& member : archive.members()) {
    if (ascii_lower(member.name).ends_with(".dst")) return member;
  }
  throw Error("the CSE file has no stitches in it (no DST)");
}

CsePalette read_palette(CseArchive& archive, const CseElement& manifest) {
  const Member* member = named_member(archive, manifest, "Palette");
  if (!member) member = archive.find("Palette.xml");
  if (!member) return {};
  try {
    return CsePalette(parse_cse_xml(archive.read_text(*member)));
  } catch (const Error&) {
    return {};  // the stitches are still worth having, in default colours
  }
}

/// The colours of every thread in the manifest's order. The stitches between two changes of thread in the
/// DST belong to one of them.
class ThreadColors {
 public:
  ThreadColors(CseArchive& archive, const CseElement& manifest, CsePalette& palette) {
    for (const CseElement& element : manifest.below("thread")) {
      std::optional<std::string_view> file = element.text();
      if (!file) continue;
      const Member* member = archive.find(*file);
      // Threads that name the same file share one entry, read once. A file that isn't in the
      // archive has the key null and an empty list, so its thread keeps its place in the count.
      // `threads_` can point into the map because its nodes stay put as it grows.
      auto [known, is_new] = sections_.try_emplace(member);
      if (is_new && member) known->second = read_sections(archive, *member, palette);
      threads_.push_back(&known->second);
    }
    // Leaves out the first thread, where a start at 0 tells nothing. Threads that start at 0, 0
    // and 0 are counted one by one; 0, 450 and 900 count over the whole design. Threads without
    // sections have no say.
    counted_by_thread_ = std::any_of(threads_.begin() + !threads_.empty(), threads_.end(),
                                     [](const Sections* sections) { return !sections->empty(); }) &&
                         std::all_of(threads_.begin() + !threads_.empty(), threads_.end(),
                                     [](const Sections* s) { return s->empty() || s->front().start == 0; });
  }

  std::optional<Rgb> operator()(const DstStitchNumber& number) const {
    if (number.thread >= threads_.size() || threads_[number.thread]->empty()) return std::nullopt;
    const Sections& sections = *threads_[number.thread];
    std::size_t stitch = counted_by_thread_ ? number.of_thread : number.of_design;
    // Finds the first section that starts beyond the stitch; the one before it holds. With starts
    // 0 and 100, stitch 99 gets the first and 100 the second. A stitch ahead of all sections gets
    // the first one's colour.
    auto after =
        std::upper_bound(sections.begin(), sections.end(), stitch,
                         [](std::size_t n, const ThreadSection& section) { return n < section.start; });
    return after == sections.begin() ? sections.front().color : std::prev(after)->color;
  }

 private:
  using Sections = std::vector<ThreadSection>;

  static Sections read_sections(CseArchive& archive, const Member& member, CsePalette& palette) {
    try {
      return read_cse_sections(parse_cse_xml(archive.read_text(member)), palette);
    } catch (const Error&) {
      return {};
    }
  }

  std::map<const Member*, Sections> sections_;
  std::vector<const Sections*> threads_;

  /// Some files count stitches from the start of each thread. It shows when later threads begin at 0 too.
  bool counted_by_thread_ = false;
};

}  // namespace

MachineDesign read_cse(ByteView bytes) {
  CseArchive archive(bytes);
  XmlDocument manifest_document = read_manifest(archive);
  CseElement manifest(manifest_document);
  if (manifest.is("librarymanifest")) {
    throw Error("this is a Coloreel color library (CSL), not a design: it has no stitches");
  }
  // Comes before the palette and the threads, so the stitches have first call on the archive's
  // room. The reference stays good while more members are read.
  const Bytes& stitches = archive.read(stitches_member(archive, manifest));
  CsePalette palette = read_palette(archive, manifest);
  ThreadColors colors(archive, manifest, palette);
  MachineDesign design = with_context("reading the stitches in the CSE file",
                                      [&] { return read_dst(stitches, std::cref(colors)); });
  if (palette.saw_gradient()) {
    design.warnings.push_back(
        "Its thread changes color as it sews (a gradient or stripes), which only a Coloreel unit can do: "
        "each such stretch is shown in one color.");
  }
  return design;
}

}  // namespace purnel
