// What a client may do from within the functions that it has given to the engine.

#include <gtest/gtest.h>

#include <functional>
#include <utility>
#include <vector>

#include "support/gantt.h"
#include "support/net_scene.h"
#include "vocabulary/client.h"

namespace support {
namespace {

// What the next call of a function of the client does; its answers are kept.
struct Inside {
  static inline std::function<int()> action;
  static inline std::vector<int> answers;
  static void run() {
    if (const auto now = std::exchange(action, nullptr)) answers.push_back(now());
  }
};

template <class Function>
void give(const Client& client, int32_t attribute, Function* function) {
  check(ycSetClientPtrAttr(client, client, attribute, reinterpret_cast<int64_t>(function)));
}

int32_t answerWithAnEntry(int32_t, int32_t, int32_t, const void*, RecordKey, int32_t entry,
                          const char16_t** text) {
  Inside::run();
  *text = entry == Gantt::nameEntry    ? u"late"
          : entry == Gantt::startEntry ? u"07.01.2026"
                                       : u"12.01.2026";
  return Result::ok;
}

TEST(ClientFunctions, ThatAnswerWithDataReadAndCreateButChangeNothing) {
  const Gantt gantt;
  const Client other;
  const auto label = gantt.chart.create<FormatAttr>(FormatKind::layer);
  label.set(FormatAttr::layoutDefinition, u"[[$00]]").field(u"00").set(FieldAttr::dataField, 0);
  gantt.layer.set(LayerAttr::labelFormat, label);
  const auto bar = gantt.addBar(2, 1, 5, u"bar").in(gantt.chart);
  give(gantt.client, ClientAttr::entryCallback, answerWithAnEntry);
  bar.set(NodeAttr::dataContainer,
          gantt.project.create<DataContainerAttr>(DataContainerKind::suppliedByEntry));
  const auto dictionary = gantt.client.create<DictionaryAttr>(DictionaryKind::byNumber);
  const Picture before = gantt.paint();

  const struct {
    const char* what;
    std::function<int()> action;
    int answer;
  } cases[] = {
      {"deletes the bar", [&] { return bar.remove(); }, Result::stillInUse},
      {"takes it out", [&] { return bar.trySet(ChartNodeAttr::removeFromChart); },
       Result::stillInUse},
      {"deletes all", [&] { return gantt.project.remove(); }, Result::stillInUse},
      {"ends the client", [&] { return gantt.client.remove(); }, Result::stillInUse},
      {"ends it as another", [&] { return ycDeleteClient(other, gantt.client); },
       Result::stillInUse},
      {"stops the layout as another",
       [&] { return ycSetClientAttr(other, gantt.client, ClientAttr::layoutOn, 0); },
       Result::stillInUse},
      {"turns the nets",
       [&] { return gantt.client.trySet(ClientAttr::netOrientation, MainFlow::topToBottom); },
       Result::stillInUse},
      {"paints", [&] { return ycRepaintView(gantt.client, gantt.view, 0, 0, 0, 0); },
       Result::stillInUse},
      {"reads", [&] { return bar.tryGet(ChartNodeAttr::isShown); }, Result::ok},
      {"creates",
       [&] {
         Object<NodeAttr> node;
         return gantt.project.tryCreate(NodeKind::inNet, node);
       },
       Result::ok},
      {"remembers", [&] { return ycAddToDict(gantt.client, dictionary, 7, nullptr, 1); },
       Result::ok},
      {"chooses how times travel",
       [&] { return gantt.client.trySet(ClientAttr::timeMode, TimeMode::seconds); }, Result::ok},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    Inside::answers.clear();
    Inside::action = each.action;
    EXPECT_EQ(gantt.paint(), before);
    EXPECT_EQ(Inside::answers, std::vector{each.answer});
  }
  EXPECT_EQ(bar.remove(), Result::ok);
}

TEST(ClientFunctions, ThatGiveTitlesChangeNothing) {
  NetScene scene("A>B");
  scene.layOut();
  scene.project.set(ProjectAttr::layoutRankKeyType, ExtraValueType::text)
      .set(ProjectAttr::layoutRankField, 0);
  give(
      scene.client, ClientAttr::rankTitleCallback,
      +[](int32_t, int32_t, int32_t, int32_t, const char16_t*, char16_t*) {
        Inside::run();
        return 0;
      });
  Inside::answers.clear();
  Inside::action = [&] { return scene.chart.remove(); };
  scene.chart.set(ChartAttr::addBorderBox[0], scene.chart.create<BoxAttr>(BoxMode::rankBorder));
  EXPECT_EQ(Inside::answers, std::vector{Result::stillInUse});
}

TEST(ClientFunctions, ThatHearOfRoutedLinksChangeNothing) {
  NetScene scene("A>B>C>D>E>F>G>H>I>J>K>L");
  give(
      scene.client, ClientAttr::linkProgressCallback, +[](int32_t, int32_t) {
        Inside::run();
        return 0;
      });
  Inside::answers.clear();
  Inside::action = [&] { return scene.chart.remove(); };
  scene.layOut();
  EXPECT_EQ(Inside::answers, std::vector{Result::stillInUse});
}

TEST(ClientFunctions, ThatHearOfANewExtentMayDeleteAnything) {
  NetScene scene("A>B>C");
  scene.layOut();
  give(
      scene.client, ClientAttr::extentCallback, +[](int32_t, int32_t, ExtentChange) {
        Inside::run();
        return 0;
      });
  Inside::answers.clear();
  Inside::action = [&] {
    EXPECT_EQ(scene["C"].remove(), Result::unknownHandle);
    return scene.chart.remove();
  };
  EXPECT_EQ(scene["C"].remove(), Result::ok);
  EXPECT_EQ(Inside::answers, std::vector{Result::ok});
}

TEST(ClientFunctions, HearNothingMoreOnceTheirClientHasEnded) {
  static int calls;
  calls = 0;
  NetScene scene("A>B A>C");
  give(
      scene.client, ClientAttr::extentCallback, +[](int32_t, int32_t, ExtentChange) {
        ++calls;
        Inside::run();
        return 0;
      });
  Inside::answers.clear();
  Inside::action = [&] { return scene.client.remove(); };
  scene.tryLayOut();  // changes width and height
  EXPECT_EQ(Inside::answers, std::vector{Result::ok});
  EXPECT_EQ(calls, 1);
}

}  // namespace
}  // namespace support
