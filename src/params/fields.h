/*
 * Lists the fields of `Params` once, as pairs of a name and a member pointer, for code that has to
 * treat them all alike. The visitor runs once for each entry and reads or writes the field through
 * the pointer on whichever object it holds. As the pointers differ in type, it has to be generic,
 * such as a lambda with an `auto` parameter.
 */
#pragma once

#include "params/params.h"

namespace purnel {

/// Calls `visit(name, member pointer)` for every field of `Params`, in declared order. Merging,
/// fingerprints and debug texts go through this list, so that none of them can miss a field.
template <class Visit>
void for_each_field(Visit&& visit) {
  // The order counts: `hash_params` feeds the values in this sequence and without their names, so
  // moving, adding or removing a line changes the fingerprints. A new name alone changes only
  // texts such as `params_debug_text`.
  visit("kind", &Params::kind);
  visit("angle", &Params::angle);
  visit("spacing", &Params::spacing);
  visit("len", &Params::len);
  visit("underlay", &Params::underlay);
  visit("satin_underlay", &Params::satin_underlay);
  visit("fill_underlay", &Params::fill_underlay);
  visit("pull", &Params::pull);
  visit("underlay_inset", &Params::underlay_inset);
  visit("satin_position", &Params::satin_position);
  visit("repeats", &Params::repeats);
  visit("width", &Params::width);
  visit("border", &Params::border);
  visit("short_stitches", &Params::short_stitches);
  visit("thread", &Params::thread);
  visit("order", &Params::order);
  visit("split", &Params::split);
  visit("lean", &Params::lean);
  visit("even", &Params::even);
  visit("cut", &Params::cut);
  visit("mitred", &Params::mitred);
  visit("overlap", &Params::overlap);
  visit("rails", &Params::rails);
  visit("start", &Params::start);
  visit("end", &Params::end);
  visit("spiral", &Params::spiral);
  visit("style", &Params::style);
  visit("colors", &Params::colors);
  visit("sett", &Params::sett);
  visit("cell", &Params::cell);
  visit("fade", &Params::fade);
  visit("motif", &Params::motif);
  visit("guide", &Params::guide);
  visit("tile", &Params::tile);
  visit("layout", &Params::layout);
  visit("contrast", &Params::contrast);
  visit("dark", &Params::dark);
  visit("no_background", &Params::no_background);
  visit("tolerance", &Params::tolerance);
  visit("via", &Params::via);
  visit("trim", &Params::trim);
  visit("join", &Params::join);
  visit("step", &Params::step);
  visit("agent_set", &Params::agent_set);
  visit("letters", &Params::letters);
  visit("trim_before", &Params::trim_before);
  visit("hide", &Params::hide);
  visit("lock", &Params::lock);
  visit("stop", &Params::stop);
  visit("keep", &Params::keep);
}

}  // namespace purnel
