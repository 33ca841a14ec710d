/*
 * Writes random drawings with contradictory settings and checks that write-back never changes what
 * is sewn. `RandomDrawing` builds an SVG from a seed, and `sewn` reduces a document to one
 * comparable line per object. Each drawing is read, synced, read again from the new text and
 * synced once more, and the objects must stay alike throughout.
 */
#include <gtest/gtest.h>

#include <array>
#include <random>

#include "document/writing/write_back.h"
#include "params/fingerprint.h"

namespace purnel {
namespace {

/// Drawings in which groups, shapes and copies of shapes say all sorts of things about stitches.
class RandomDrawing {
 public:
  // The seed is the generator's only input, so a failing drawing can be made again from its
  // number.
  explicit RandomDrawing(unsigned seed) : random_(seed) {}

  std::string text() {
    // Both ids in the defs are fixed because `group` refers to them as #d0 and #d1. A copy of d0
    // brings two shapes, a copy of d1 one.
    return "<svg><defs><g id='d0'>" + shape() + shape() +
           "</g><path id='d1' d='M0 0H5V7Z' stroke='#0f0'/></defs>" + group(0) + shape() + group(0) +
           "</svg>";
  }

 private:
  template <std::size_t N>
  std::string one_of(const std::array<const char*, N>& choices) {
    return choices[random_() % N];
  }

  std::string id() {
    // Many settings appear both on and off or with two values, so that a shape often contradicts
    // its group.
    static constexpr std::array tokens{"a=30",          "satin",        "run",
                                       "border",        "border=0",     "lean=5",
                                       "lean=0",        "spiral",       "trim",
                                       "trim=0",        "stop",         "stop=0",
                                       "trimbefore",    "trimbefore=0", "t=ff0000",
                                       "t=00ff00",      "o=1",          "o=2",
                                       "stroke.a=10",   "stroke.run",   "stroke.t=0000ff",
                                       "stroke.o=3",    "w=2",          "guide=0:0+1:1",
                                       "keep=1",        "ul=none",      "skip",
                                       "stroke.skip",   "contour",      "pc=0.3",
                                       "stroke.border", "stroke.w=0.5", "stroke.trimbefore=1",
                                       "photo",         "x10",          "x3D_5"};
    // With only three names, many elements share an id, and write-back has to tell them apart. Up
    // to three settings follow, possibly the same one twice.
    std::string id = one_of(std::array{"a", "b", "c"});
    for (std::size_t count = random_() % 4; count > 0; --count) id += "_" + one_of(tokens);
    return " id='" + id + "'";
  }

  std::string shape() {
    return "<path" + id() + " d='M0 0H9V9Z' " + one_of(std::array{"", "fill='none'", "fill='#f00'"}) +
           one_of(std::array{"", " stroke='#f00'", " stroke='#00f' stroke-width='.3'"}) + "/>";
  }

  std::string group(int depth) {
    std::string text = "<g" + id() + ">";
    for (std::size_t count = 1 + random_() % 3; count > 0; --count) {
      // Two of eight choices nest a group and one makes a copy. At depth 3 the first two fall
      // through to a shape, which ends the recursion after four levels.
      std::size_t choice = random_() % 8;
      if (choice < 2 && depth < 3) {
        text += group(depth + 1);
      } else {
        text += choice == 2 ? "<use href='#d" + std::to_string(random_() % 2) + "'/>" : shape();
      }
    }
    return text + "</g>";
  }

  std::mt19937 random_;
};

std::vector<std::string> sewn(const Document& document) {
  std::vector<std::string> lines;
  for (const DesignObject& object : document.objects) {
    Params params = object.params;
    // Write-back may add or change these settings without changing what is sewn, so they are left
    // out or brought to one form. An explicit "no trim before" counts the same as none.
    params.order.reset();   // the order of the list tells
    params.thread.reset();  // `thread_rgb` tells
    if (params.trim_before == false) params.trim_before.reset();
    lines.push_back(std::to_string(object.uid) + hex_text(object.thread_rgb) + params_debug_text(params) +
                    (object.satin_by_width ? " by width" : ""));
  }
  return lines;
}

TEST(WriteBack, WhateverTheIdsSayStaysTrue) {
  for (unsigned seed = 0; seed < 500; ++seed) {
    std::string text = RandomDrawing(seed).text();
    Document document = document_from_svg(text, "");
    std::vector<std::string> before = sewn(document);
    sync_source(document);
    // Syncing must leave the objects in memory alone, and the written text must then give the same
    // objects, including their uids.
    ASSERT_EQ(sewn(document), before) << text << "\nbecame\n" << document.source;
    ASSERT_EQ(sewn(document_from_svg(document.source, "")), before) << text << "\nbecame\n"
                                                                    << document.source;
    std::string source = document.source;
    sync_source(document);
    // A second sync has nothing left to settle, so the text must not change by a single character.
    ASSERT_EQ(document.source, source);
  }
}

}  // namespace
}  // namespace purnel
