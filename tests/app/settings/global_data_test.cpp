/*
 * Checks what a data holder shares with others, keeps for itself and cleans up. Holders built on a
 * master use its client and settings, while separate controls have their own, even on several
 * threads. Further tests follow files, image resources and downloads from the request to their
 * release, and look at how the holder passes requests on to its handlers. Several of them depend
 * on the order in which objects end.
 */
#include "app/settings/global_data.h"

#include <gtest/gtest.h>

#include <thread>

#include "app/base/files/download.h"
#include "app/base/loopback_server.h"
#include "app/base/texts/path_text.h"
#include "app/settings/configured.h"
#include "app/settings/interaction/additional_views.h"
#include "app/settings/parameters.h"
#include "app/settings/settings_data.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "scratch_folder.h"
#include "wrapper/appearance.h"
#include "wrapper/project.h"

namespace app {
namespace {

TEST(GlobalData, HoldersOnAMasterShareAllAndControlsNothing) {
  Configured one(u"[Settings]\nDateOutputFormat=YYYY\nEnableSupplyTextEntryEvent=YES");
  Configured other;
  RyGlobalDataHolder sharing(&one.holder);
  RyGlobalDataHolder sharingToo(&sharing);
  // The master is reached through two steps, sharingToo to sharing to one.holder, and only the
  // last holder in the chain is initialized here.
  sharingToo.initialize();
  EXPECT_EQ(&sharingToo.getGfClient(), &one.client());
  EXPECT_EQ(sharingToo.getSettingsData().getDateOutputFormat(), u"YYYY");
  EXPECT_TRUE(sharingToo.getTextEntryHandler()->getEnableSupplyTextEventFlag());

  one.client().setGFCOLOR(16, 0xFF010203);
  EXPECT_NE(other.client().getGFCOLOR(16), 0xFF010203);
  EXPECT_EQ(other.holder.getSettingsData().getDateOutputFormat(), u"DD.MM.YY");
}

TEST(GlobalData, AConfigurationNeedsNoName) {
  RyGlobalDataHolder holder;
  holder.readConfigurationContentsFromMemory({}, u"[Settings]\nDoubleOutputFormat=I.D");
  holder.initialize();
  EXPECT_EQ(holder.getSettingsData().getDoubleOutputFormat(), u"I.D");
}

TEST(GlobalData, ControlsStartAndEndOnManyThreads) {
  std::vector<std::jthread> threads;
  for (int number = 0; number < 4; ++number) {
    // The number is captured by value because the loop changes it while the threads run. Index 81
    // holds a different colour in each thread, so a palette shared between controls would fail the
    // check below.
    threads.emplace_back([number] {
      for (int round = 0; round < 10; ++round) {
        const Text color = u"RGB(1,2," + toText(number) + u")";
        Configured control(u"[Parameter]\nShowToolTip=YES\nColor=" + color);
        RyParameterData parameters(&control.holder);
        EXPECT_TRUE(control.read(parameters).getFlag(ParameterFlag::showToolTip));
        EXPECT_EQ(control.client().getColorString(81), color);
      }
    });
  }
}

TEST(GlobalData, LooksForFilesInItsFolderAndThenWhereItIsInstalled) {
  const ScratchFolder folder;
  const Text base = fromPath(folder.path());
  std::filesystem::create_directory(folder.path() / "own");
  for (const char* name : {"own/a.png", "a.png", "b.png"}) folder.write(name, "x");
  Configured control(u"[Settings]\nInstallDirectory=" + base);
  RyGlobalDataHolder& holder = control.holder;
  holder.setFilePath(base + u"/own");

  // a.png exists in both folders, and the holder's own folder wins; b.png is found only in the
  // install directory. Without a file check the path is built in the own folder, whether the file
  // exists or not.
  EXPECT_EQ(holder.getAbsoluteFilePath(u"a.png"), base + u"/own/a.png");
  EXPECT_EQ(holder.getAbsoluteFilePath(u"b.png"), base + u"/b.png");
  EXPECT_EQ(holder.getAbsoluteFilePath(u"x.png", RyGlobalDataHolder::FileCheck::none),
            base + u"/own/x.png");
  EXPECT_EQ(holder.getAbsoluteFilePath(u"http://host/x.png"), u"http://host/x.png");
  EXPECT_EQ(holder.getAbsoluteFilePath({}), u"");
  EXPECT_TRUE(control.view.errors.empty());
  // An empty name gave an empty path silently, but a missing file is also reported, even though
  // this configuration doesn't set ErrorHandler=1.
  EXPECT_EQ(holder.getAbsoluteFilePath(u"x.png"), u"");
  EXPECT_EQ(control.view.errors, std::vector<std::string>{"File \"x.png\" not found!"});
}

// Gives 0 for a graphic without an image, which lets the tests see that a resource has been taken
// away.
int widthOf(const GfInclGraphic& graphic) {
  auto* context = platform::DeviceContext::find(graphic.get(GraphicAttr::image));
  return context ? dynamic_cast<platform::BitmapContext&>(*context).bitmap().width() : 0;
}

TEST(GlobalData, GraphicsGoWithTheirOwnerAndFollowTheirResource) {
  Configured control;
  RyGlobalDataHolder& holder = control.holder;
  const platform::Bitmap small(2, 2), large(5, 5);
  holder.defineImageResource(u"logo", &small);
  GfProject project(control.client());
  EXPECT_EQ(holder.getInclGraphic(project, {}), nullptr);

  GfInclGraphic* logo = holder.getInclGraphic(project, u"logo");
  EXPECT_EQ(holder.getInclGraphic(project, u"logo"), logo);
  EXPECT_EQ(logo->get(GraphicAttr::transparentColor), TransparentColor::ofFirstPixel);
  EXPECT_EQ(widthOf(*logo), 2);
  // Redefining the resource changes the graphic that already exists, so the pointer from before
  // stays usable and shows the new width.
  holder.defineImageResource(u"logo", &large);
  EXPECT_EQ(widthOf(*logo), 5);

  // Graphics belong to the project they were requested for, so the graphic is requested anew after
  // recreating it instead of using the old pointer.
  project.recreate();
  logo = holder.getInclGraphic(project, u"logo");
  EXPECT_EQ(widthOf(*logo), 5);
  holder.defineImageResource(u"logo", nullptr);
  EXPECT_FALSE(holder.isImageResource(u"logo"));
  EXPECT_EQ(widthOf(*logo), 0);
  holder.releaseUnusedGraphics();
  EXPECT_EQ(holder.countGraphics(), 0u);
}

TEST(GlobalData, DownloadsAPictureOnceAndRemovesItAtTheEnd) {
  std::string png;
  platform::encodeImage(platform::Bitmap(3, 3), platform::ImageKind::png, [&png](auto bytes) {
    png.append(reinterpret_cast<const char*>(bytes.data()), bytes.size());
  });
  int requests = 0;
  const LoopbackServer server([&](const std::string& path) -> std::string {
    ++requests;
    if (path != "/a.png") return "HTTP/1.0 404 Not Found\r\n\r\n";
    // In HTTP/1.0 an answer without a length header ends when the connection is closed, so the
    // picture can follow the headers directly.
    return "HTTP/1.0 200 OK\r\n\r\n" + png;
  });
  // Declared outside the block because the file is checked once more after the control has ended.
  Text file;
  {
    Configured control(u"[Settings]\nErrorHandler=1");
    GfProject one(control.client()), other(control.client());
    const Text missing = fromUtf8(server.url("/b.png"));
    // The first failure throws; the second request for the same address gives a null pointer
    // without asking the server. The exchange below sets the count back to 0, so that the final 1
    // stands for a.png alone.
    EXPECT_THROW(control.holder.getInclGraphic(one, missing), DownloadError);
    EXPECT_EQ(control.holder.getInclGraphic(other, missing), nullptr);
    EXPECT_EQ(std::exchange(requests, 0), 1) << "it is not asked again at once";
    EXPECT_TRUE(control.client().get(ClientAttr::reportsAllErrors));

    const Text address = fromUtf8(server.url("/a.png"));
    file = control.holder.getInclGraphic(one, address)->get(GraphicAttr::fileName);
    EXPECT_EQ(control.holder.getInclGraphic(other, address)->get(GraphicAttr::fileName), file);
    EXPECT_TRUE(std::filesystem::exists(toPath(file)));
  }
  EXPECT_EQ(requests, 1);
  EXPECT_FALSE(std::filesystem::exists(toPath(file)));
}

TEST(GlobalData, TellsWhoUsesAnElement) {
  Configured control(u"[BarAdditionalView_1]\nName=Map\nType=0\nUpdateBehaviorName=Slow");
  RyAdditionalViewHandler views(control.holder);
  control.read(views);

  KlBAElementUsageRenameElementDescriptor rename;
  rename.elementType = ElementType::updateBehavior;
  rename.name = u"Slow";
  rename.newName = u"Calm";
  control.holder.handleRefElementUsage(rename);
  EXPECT_EQ(control.holder.getLastErrorMessageString(), u"");

  KlBAElementUsageCheckAndBreakDescriptor check;
  check.elementType = ElementType::updateBehavior;
  // Finding the new name in use proves that the renaming reached the view "Map", which was
  // configured with "Slow".
  check.name = u"Calm";
  control.holder.handleRefElementUsage(check, RyGlobalDataHolder::UsageMessage::shown);
  ASSERT_EQ(control.view.errors.size(), 1u);
  EXPECT_EQ(control.view.errors[0],
            "The update behavior \"Calm\" is used in Element \"Map\", it can neither be deleted "
            "nor renamed.");
  // Elements without words of their own have the general ones.
  EXPECT_FALSE(
      control.holder.getOrCreateKeywordReplacementsList(ElementType::tableHighlight).isEmpty());
}

TEST(GlobalData, AHandlerMayEndAnotherDuringAWalk) {
  struct Handler : RyAdditionalViewHandler {
    using RyAdditionalViewHandler::RyAdditionalViewHandler;
    void invalidateReferenceElements(ElementType) override { onVisit(); }
    std::function<void()> onVisit;
  };
  Configured control;
  Handler first(control.holder);
  auto second = std::make_unique<Handler>(control.holder);
  Handler third(control.holder);
  std::string visited;
  // The first handler destroys the second in the middle of the walk, so the walk must neither call
  // the destroyed one nor lose its place before the third.
  first.onVisit = [&] { visited += '1', second.reset(); };
  second->onVisit = [&] { visited += '2'; };
  third.onVisit = [&] { visited += '3'; };
  // The handlers are registered by their construction already; adding the third once more must not
  // lead to a second visit.
  control.holder.addHandler(third);
  control.holder.invalidateReferenceElements(ElementType::filter);
  EXPECT_EQ(visited, "13");
}

}  // namespace
}  // namespace app
