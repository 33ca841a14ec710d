#include "document/writing/written_settings.h"

#include <algorithm>

#include "document/attributes/id_words.h"
#include "document/reading/inheritance.h"
#include "document/reading/objects.h"
#include "params/fields.h"
#include "params/text/settings_text.h"

namespace purnel {

namespace {

using Tokens = std::vector<std::string>;

/// What a line says that is satin by its width. The word for satin would make rails of its lines.
constexpr StitchKind plain_line = StitchKind::Fill;

Tokens all_of(Tokens tokens, const Tokens& more) {
  tokens.insert(tokens.end(), more.begin(), more.end());
  return tokens;
}

std::string joined(const Tokens& tokens) {
  std::string id;
  for (const std::string& token : tokens) add_id_piece(id, token);
  return id;
}

Tokens for_stroke(const Tokens& tokens) {
  Tokens result;
  for (const std::string& token : tokens) result.push_back("stroke." + token);
  return result;
}

/// `params_text` leaves out settings that are off, as most objects never had them on. Inside a group that
/// turns them on they have to be said.
Tokens outspoken_text(const Params& params) {
  Tokens tokens = params_text(params);
  if (params.border == false) tokens.push_back("border=0");
  if (params.spiral == false) tokens.push_back("spiral=0");
  if (params.trim == false) tokens.push_back("trim=0");
  if (params.stop == false) tokens.push_back("stop=0");
  if (params.lean == 0) tokens.push_back("lean=0");
  return tokens;
}

/// The thread that an object has when none is named.
Rgb unnamed_thread(const DesignObject& object) {
  return object.seen_rgb.value_or(object.svg_rgb);
}

/// The object's settings as an element with this id would have them.
Params settings_read(const DesignObject& object, std::string_view id) {
  const WalkContext& around = *object.source.around;
  WalkContext own = apply_object_settings(around, id);
  if (object.part == ElementPart::Fill) return own.fill;
  Params params = stroke_settings(around, own, object.has_fill);
  if (!params.kind) return params;
  bool by_width = is_satin_by_width(params.kind, object.outline.width);
  params.kind = by_width ? plain_line : line_kind(params.kind, object.outline.width);
  return params;
}

/// What the text would still get wrong about the object: the settings that should be there, and whether
/// there are any that shouldn't.
struct Difference {
  Params missing;
  bool surplus = false;
};

Difference difference(const WrittenObject& written, std::string_view id) {
  const DesignObject& object = *written.object;
  Params read = settings_read(object, id);
  Params wanted = written.params;
  // Compared as they read back: numbers are written with three decimals.
  Params rounded = parse_params(joined(outspoken_text(wanted)));
  if (read.thread.value_or(unnamed_thread(object)) == object.thread_rgb) {
    read.thread = rounded.thread;
  } else {
    rounded.thread = object.thread_rgb;
  }
  // Off and never said are one thing here.
  if (read.trim_before != true && object.params.trim_before != true) read.trim_before = wanted.trim_before;
  Difference result;
  for_each_field([&](std::string_view, auto field) {
    if (read.*field == rounded.*field || read.*field == wanted.*field) return;
    if (rounded.*field) {
      result.missing.*field = rounded.*field;
    } else {
      result.surplus = true;
    }
  });
  return result;
}

bool reads_right(const WrittenElement& element, std::string_view id) {
  auto is_right = [id](const WrittenObject& written) {
    Difference found = difference(written, id);
    return !found.surplus && found.missing == Params{};
  };
  return std::all_of(element.fills.begin(), element.fills.end(), is_right) &&
         std::all_of(element.strokes.begin(), element.strokes.end(), is_right);
}

Tokens fill_tokens(const WrittenElement& element) {
  if (!element.fills.empty()) return params_text(element.fills.front().params);
  return element.fill_removed ? Tokens{"skip"} : Tokens{};
}

Tokens stroke_tokens(const WrittenElement& element) {
  Tokens tokens;
  if (!element.strokes.empty()) {
    tokens = params_text(element.strokes.front().params);
  } else if (element.stroke_removed) {
    tokens.push_back("skip");
  }
  if (!element.fills.empty() || element.fill_removed) return for_stroke(tokens);
  // What a group says for strokes alone is stronger than the plain word of the element.
  bool group_trims =
      !element.strokes.empty() && element.strokes.front().object->source.around->stroke.trim_before;
  for (std::string& token : tokens) {
    if (group_trims && token.starts_with("trimbefore=")) token.insert(0, "stroke.");
  }
  return tokens;
}

std::optional<bool> written_trim_before(const DesignObject& object) {
  std::optional<bool> own = object.params.trim_before;
  if (own != false) return own;
  const WalkContext& around = *object.source.around;
  std::optional<bool> inherited = around.fill.trim_before;
  if (object.part == ElementPart::Stroke && around.stroke.trim_before) inherited = around.stroke.trim_before;
  return inherited == true ? own : std::nullopt;
}

}  // namespace

Params params_to_write(const DesignObject& object, std::optional<std::uint32_t> order) {
  Params written = object.params;
  written.kind = named_kind(object);
  if (written.kind && object.satin_by_width) written.kind = plain_line;
  written.thread.reset();
  if (object.thread_rgb != unnamed_thread(object)) written.thread = object.thread_rgb;
  written.order = order;
  written.trim_before = written_trim_before(object);
  return written;
}

std::string written_id(const WrittenElement& element) {
  Tokens words = id_name_words(element.id);
  Tokens fill = fill_tokens(element);
  Tokens stroke = stroke_tokens(element);
  auto whole = [&] { return joined(all_of(all_of(all_of(words, fill), stroke), element.text_tokens)); };

  std::string id = whole();
  if (!element.fills.empty()) {
    fill = all_of(fill, outspoken_text(difference(element.fills.front(), id).missing));
  }
  if (!element.strokes.empty()) {
    stroke = all_of(stroke, for_stroke(outspoken_text(difference(element.strokes.front(), id).missing)));
  }
  id = whole();
  if (id.empty()) return std::string(element.id);

  // Shown in several groups, the element may have to leave to each of them what the first one says.
  bool several = element.fills.size() > 1 || element.strokes.size() > 1;
  if (several && !reads_right(element, id) && reads_right(element, element.id))
    return std::string(element.id);
  return id;
}

}  // namespace purnel
