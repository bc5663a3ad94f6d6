#include <gtest/gtest.h>

#include <iostream>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

std::string drawWith(const std::string& fonts) {
  const ScratchFolder folder;
  writeBytes(folder / "fonts.conf", "<fontconfig><dir>" + fonts + "</dir></fontconfig>");
  ::setenv("FONTCONFIG_FILE", (folder / "fonts.conf").c_str(), 1);
  try {
    return smallPlan().RenderPng().substr(1, 3);
  } catch (const YcInternalErrorException& refusal) {
    return std::string("refused: ") + refusal.what();
  }
}

// fontconfig reads its settings once, so each case runs in a process that has not asked for a font.
TEST(MissingFontsDeathTest, AnyFontWillDoAndWithoutOneThePictureFails) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto tell = [](const std::string& fonts) {
    std::cerr << drawWith(fonts);
    std::exit(0);
  };
  EXPECT_EXIT(tell("/usr/share/fonts/truetype/dejavu"), testing::ExitedWithCode(0), "^PNG$");
  EXPECT_EXIT(tell("/nowhere"), testing::ExitedWithCode(0),
              "refused: .*Install the package fonts-liberation2");
}

}  // namespace
}  // namespace support
