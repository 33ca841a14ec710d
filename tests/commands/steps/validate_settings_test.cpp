#include "commands/steps/validate_settings.h"

#include <gtest/gtest.h>

#include <limits>

#include "base/error.h"
#include "design/plan_settings.h"
#include "geom/polyline.h"

namespace purnel {
namespace {

constexpr double nan = std::numeric_limits<double>::quiet_NaN();

std::string refusal(const SettingsArgs& args) {
  Document document;
  document.objects.emplace_back();
  try {
    validate_settings(args, document);
  } catch (const Error& error) {
    return error.message();
  }
  return "";
}

TEST(Settings, AreRefusedInTheirOrder) {
  SettingsArgs args;
  args.set = {"s=0.4;ul=center,", "", "colour=red lean=8"};
  EXPECT_EQ(refusal(args),
            "--set: 'colour=red' isn't a stitch setting (e.g. pc=0.3, ul=center, s=0.4, lean=8)");
  args.narrow_satin = -0.1;
  EXPECT_EQ(refusal(args), "--narrow-satin must be from 0 to 3 (mm)");
  args.lock = "knot";
  EXPECT_EQ(refusal(args), "--lock must be none, back, triangle, or STYLE:MM:COUNT (e.g. triangle:0.5:3)");
  for (double bad : {0.09, 1.01, nan}) {
    args.min_stitch = bad;
    EXPECT_EQ(refusal(args), "--min-stitch must be from 0.1 to 1 (mm)");
  }
  args.machine = "loom";
  EXPECT_EQ(refusal(args), "unknown machine 'loom' (see `purnel machines`)");
  args.fabric = "Knit";
  EXPECT_EQ(refusal(args), "unknown fabric 'Knit' (see `purnel fabrics`)");
}

TEST(Settings, ReachObjectsThatLeaveThemOpen) {
  Document document;
  document.objects.resize(2);
  document.objects[0].params.spacing = 0.5;
  SettingsArgs args;
  args.set = {"s=0,4", "lean=8"};
  validate_settings(args, document);
  EXPECT_EQ(document.objects[0].params.spacing, 0.5);
  EXPECT_EQ(document.objects[1].params.spacing, 0.4);
  EXPECT_EQ(document.objects[1].params.lean, 8);
}

TEST(Settings, AreThoseOfAGroupAroundTheDrawing) {
  auto objects = [](const std::string& settings, SettingsArgs args) {
    Document document = document_from_svg("<svg><g id='" + settings + R"('>
        <path stroke="red" fill="none" d="M0 0H90"/>
        <path id="a_run" stroke="red" fill="none" d="M0 9H90"/>
        <path id="b_w=0.5_t=0000ff" stroke="red" stroke-width="9" fill="none" d="M0 20H90"/>
        <path id="c_stroke.w=2" stroke="red" stroke-width="9" d="M0 30H90V60"/></g></svg>)",
                                          "a");
    validate_settings(args, document);
    return document.objects;
  };
  SettingsArgs args;
  args.set = {"t=00ff00", "w=3"};
  std::vector<DesignObject> expected = objects("t=00ff00_w=3", {}), set = objects("all", args);
  ASSERT_EQ(set.size(), 5U);
  for (std::size_t i = 0; i < set.size(); ++i) {
    EXPECT_EQ(set[i].thread_rgb, expected[i].thread_rgb) << i;
    EXPECT_EQ(set[i].outline.width, expected[i].outline.width) << i;
    EXPECT_EQ(set[i].params, expected[i].params) << i;
    EXPECT_EQ(set[i].satin_by_width, expected[i].satin_by_width) << i;
  }
  EXPECT_EQ(set[0].outline.width, 30);
}

TEST(Settings, OfWidthAndPlaceCountForLinesThatAClipPathCuts) {
  auto objects = [](const std::string& settings, const SettingsArgs& args) {
    Document document = document_from_svg(
        "<svg><clipPath id='c'><path d='M0 0H50V90H0Z'/></clipPath><g clip-path='url(#c)'><g id='" +
            settings +
            "' stroke='red' stroke-width='20'><path d='M0 30H90'/><path d='M55 0V90'/></g></g></svg>",
        "a");
    validate_settings(args, document);
    return document.objects;
  };
  for (const std::string setting : {"w=30", "pos=0", "w=0.5"}) {
    SettingsArgs args;
    args.set = {setting};
    const std::vector<DesignObject> expected = objects(setting, {}), set = objects("all", args);
    ASSERT_EQ(expected.size(), 1u) << "the middle of the other one lies outside";
    ASSERT_EQ(set.size(), 1u) << setting;
    EXPECT_TRUE(set[0].outline.clipped.empty());
    auto length = [](const DesignObject& line) { return polyline_length(line.outline.lines.at(0).points); };
    EXPECT_NEAR(length(set[0]), length(expected[0]), 0.5);
  }
}

TEST(Settings, TakeOnAMachine) {
  MachineProfile machine;
  machine.id = "test";
  machine.hoops = {{180, 130}, {100, 100}};
  machine.default_hoop = {100, 100};

  DocumentSettings settings;
  settings.hoop = {180.004, 130};
  settings.minst = 0.5;
  settings.lock.style = LockStyle::None;
  apply_machine_profile(machine, settings, true);
  EXPECT_EQ(settings.hoop.width, 180.004);
  EXPECT_EQ(settings.minst, 0.3);
  EXPECT_EQ(settings.lock, LockSpec());

  settings.hoop = {130, 180};
  settings.minst = 0.2;
  machine.lock = LockSpec{LockStyle::Triangle, 0.5, 3};
  apply_machine_profile(machine, settings, true);
  EXPECT_EQ(settings.hoop, machine.default_hoop) << "a hoop that lies the other way isn't the machine's";
  EXPECT_EQ(settings.minst, 0.2);
  EXPECT_EQ(settings.lock, machine.lock);
}

TEST(Settings, KeepAHoopThatTheFileNames) {
  SettingsArgs args;
  args.machine = "brother-5x7";
  const std::pair<std::string, HoopSize> cases[] = {
      {"", {130, 180}}, {"hoop=100x100", {100, 100}}, {"hoop=100x100mm", {130, 180}}};
  for (const auto& [named, hoop] : cases) {
    Document document = document_from_svg("<svg data-purnel='" + named + "'/>", "a");
    validate_settings(args, document);
    EXPECT_EQ(document.settings.hoop, hoop) << named;
  }
}

TEST(Settings, AreWhatTheDesignIsPlannedWith) {
  Document document;
  document.settings.fabric = "no such cloth";
  document.settings.minst = 0.3;
  document.settings.connect = std::numeric_limits<double>::infinity();
  document.settings.overlaps = false;
  PlanSettings plan = plan_settings(document);
  EXPECT_EQ(plan.fabric.id, "standard");
  EXPECT_DOUBLE_EQ(plan.min_stitch, 2.999999);
  EXPECT_EQ(plan.connect, 0);
  EXPECT_FALSE(plan.remove_overlaps);
  EXPECT_EQ(plan.background, (Rgb{244, 241, 234}));

  document.objects.emplace_back().params.via = std::vector<LinePoint>(2);
  EXPECT_EQ(plan_settings(document).background, document.settings.cloth);
}

}  // namespace
}  // namespace purnel
