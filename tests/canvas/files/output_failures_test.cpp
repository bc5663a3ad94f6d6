/*
 * Makes outputs of many formats fail and looks at what stays on the disk: a full disk, a cancelled
 * drawing and a missing file name. Each format reports its own error code, either by an exception
 * or in the canvas, and errorOf folds the two ways into one number. Whatever the way, an older
 * file has to survive and no partial one may remain.
 */
#include <gtest/gtest.h>

#include "canvas/font.h"
#include "canvas/output_run.h"
#include "file_size_limit.h"
#include "foundation/core/error.h"

namespace canvas {
namespace {

// The error of an output, whether it is thrown or left in the canvas.
int errorOf(std::int32_t type, const std::filesystem::path& file) {
  // A successful output gives 0 through the same return, so callers need not tell the two ways
  // apart. The many scattered lines make each format outgrow a small limit, even those that
  // compress.
  try {
    return runOutput(*outputTo(type, file), {20000, 20000},
                     [](KlPainter& painter) {
                       painter.setFillAttributes({2005, 2, 7, 0});
                       painter.drawRectWd({0, 0, 19000, 19000}, allEdges);
                       for (std::int32_t i = 1; i < 1000; ++i) {
                         painter.drawLineWd({7919 * i % 19000, 0}, {19000, 104729 * i % 19000});
                       }
                     })
        ->getErrorCode();
  } catch (const foundation::KlError& error) {
    return error.getErrorCode();
  }
}

TEST(Outputs, LeaveTheOldFileWhenTheDiskIsFull) {
  const struct {
    std::int32_t type;
    int code;
  } cases[] = {{printerOutput, 476}, {epsOutput, 463},     {placeableWmfOutput, 476},
               {zmfOutput, 463},     {jpegOutput, 8},      {bmpOutput, 8},
               {tiffOutput, 8},      {gifOutput, 8},       {pngOutput, 604},
               {emfOutput, 476},     {wmfOutput, 476},     {emfPlusOutput, 476},
               {dualEmfOutput, 476}, {pngPagesOutput, 604}};
  const PrintersOfTest printers("[Office]\n");
  for (const auto& c : cases) {
    const ScratchFolder folder;
    // Pages put their number before the extension, so the old file needs that name to be the one
    // at risk.
    const std::string name = c.type == pngPagesOutput ? "plan1.x" : "plan.x";
    folder.write(name, "old");
    {
      // The limit ends with this block, or it would also hold for the files that later rows write.
      const FileSizeLimit limit(4096);
      EXPECT_EQ(errorOf(c.type, folder / "plan.x"), c.code) << c.type;
    }
    EXPECT_EQ(folder.read(name), "old") << c.type;
    // Just one name may be left: a temporary file beside the old one would show up here.
    EXPECT_EQ(folder.names(), std::vector<std::string>{name}) << c.type;
  }
}

TEST(Outputs, LeaveNoFileWhenTheyAreCancelled) {
  for (const std::int32_t type : {epsOutput, zmfOutput, gifOutput, pngOutput, emfOutput}) {
    const ScratchFolder folder;
    // An error set by the drawing itself is enough to cancel; nothing is thrown here.
    runOutput(*outputTo(type, folder / "plan"), {2000, 1000},
              [](KlPainter& painter) { painter.getCanvas().setError(51, ""); });
    EXPECT_TRUE(folder.names().empty()) << type;
  }
}

TEST(Outputs, NeedAFileName) {
  for (const std::int32_t type : {epsOutput, zmfOutput}) {
    const auto properties = outputTo(type, "");
    const foundation::Ref<KlCanvas> canvas =
        createOutputCanvas(systemOfOutputs(), properties.get());
    EXPECT_EQ(canvas->getErrorCode(), 0);
    // The two formats notice the empty name differently: EPS refuses to begin, whereas ZMF begins
    // with 0. Only the error code tells in both cases.
    EXPECT_EQ(canvas->createPainter()->beginDrawing(), type == epsOutput ? -1 : 0);
    EXPECT_EQ(canvas->getErrorCode(), 262);
  }
}

}  // namespace
}  // namespace canvas
