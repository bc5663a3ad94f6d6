// Every kind of handle is used after its object, its owner and its control have gone. The address
// sanitizer sees more here than the expectations do.
#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <typeindex>

#include "support/control/plans.h"

namespace support {
namespace {

using namespace gantt;

using Action = std::function<void()>;

// Holds handles to all that can be reached from a control, and to a new element of every list.
class HeldHandles {
 public:
  // The handle is kept as its base class, which loses the type. So kind remembers it for messages
  // and counting, and each use holds a typed copy of its own.
  struct Held {
    std::type_index kind;
    Handle handle;
    std::vector<Action> uses;
  };
  std::vector<Held> all;
  std::vector<Action> removals;  // parts before their owners

  // Goes down depth first: hold calls this again for each handle that it keeps. There is no list
  // of visited objects, so a member that leads back to an owner would recurse without end.
  template <class Owner>
  void followAll(const Owner& it) {
// A member that Owner lacks, or whose result is no handle, is skipped when compiling. One list
// therefore serves the control and every kind of handle.
#define FOLLOW(member) \
  if constexpr (requires { hold(it.member); }) hold(it.member)
    FOLLOW(BorderArea());
    FOLLOW(BorderBox(YcBorderBoxPosition::ycBBXPTopLeft));
    FOLLOW(BoxCollection());
    FOLLOW(BoxFormatCollection());
    FOLLOW(CalendarCollection());
    FOLLOW(CalendarGridCollection());
    FOLLOW(CalendarProfileCollection());
    FOLLOW(CurveCollection());
    FOLLOW(DataDefinition());
    FOLLOW(DataDefinitionTable(YcDataTableType::ycMaindata));
    FOLLOW(DataRecordCollection());
    FOLLOW(DataTableCollection());
    FOLLOW(DataTableFieldCollection());
    FOLLOW(DateLineCollection());
    FOLLOW(DateLineGridCollection());
    FOLLOW(FilterCollection());
    FOLLOW(Format());
    FOLLOW(FormatField(0));
    FOLLOW(GroupCollection());
    FOLLOW(GroupLevelLayoutCollection());
    FOLLOW(HierarchyLevelLayout());
    FOLLOW(HistogramCollection());
    FOLLOW(InfoWindow());
    FOLLOW(IntervalCollection());
    FOLLOW(LayerCollection());
    FOLLOW(LineFormatCollection());
    FOLLOW(LinkAppearanceCollection());
    FOLLOW(LinkCollection());
    FOLLOW(MapCollection());
    FOLLOW(NodeCollection());
    FOLLOW(NodeLevelLayout());
    FOLLOW(NumericScaleCollection());
    FOLLOW(Printer());
    FOLLOW(Ribbon(0));
    FOLLOW(Section(0));
    FOLLOW(TableCollection());
    FOLLOW(TableFormatCollection());
    FOLLOW(TimeScaleCollection());
    FOLLOW(WorkdayCollection());
    FOLLOW(WorkweekCollection());
#undef FOLLOW
  }

 private:
  // Each use captures the handle by value, so it can still be called when the collection or
  // variable it came from has gone.
  template <class Public>
  static std::vector<Action> usesOf(const Public& it) {
    std::vector<Action> uses;
// Members are only called, and their results dropped. What counts is whether the call throws.
#define USE(member) \
  if constexpr (requires { it.member; }) uses.push_back([it] { it.member; })
    USE(Name());
    USE(Specification());
    USE(Count());
    USE(begin());
    USE(ID());
    USE(Index());
    USE(Type());
    USE(Visible());
    USE(SetVisible(true));
    USE(Alignment());
    USE(TimeUnit());
    USE(Orientation());
    USE(DataFieldValue());
    USE(SetOperator(YcOperator::ycIntLess));
    USE(FormatField(0));
    USE(SeparationLineType());
    USE(BorderBox(YcBorderBoxPosition::ycBBXPTopLeft));
    USE(DataDefinitionTable(YcDataTableType::ycMaindata));
#undef USE
    return uses;
  }

  template <std::derived_from<Handle> Public>
  void hold(const Public& it) {
    // An empty handle has no object that could go, and nothing to follow.
    if (!it) return;
    all.push_back({typeid(Public), it, usesOf(it)});
    // The count grows with each handle, so the names differ: the third handle adds "Held 3" to its
    // list.
    const std::string name = "Held " + std::to_string(all.size());
    // Both calls must compile with a name, so what is added here can be removed by the same name
    // later.
    constexpr bool hasOwnElements = requires { it.Add(name), it.Remove(name); };
    if constexpr (hasOwnElements) it.Add(name);
    if constexpr (requires { it.CreateEntry(); }) it.CreateEntry().SetDataFieldValue("x");
    if constexpr (requires { it.AddSubCondition(0); }) {
      // Conditions go only into filters that this class has added. The built-in ones stay as they
      // are.
      if (it.Name().starts_with("Held")) it.AddSubCondition(0);
    }

    if constexpr (requires { it.begin(); }) {
      // Runs after the additions, so the new element is held too.
      for (const auto& item : it) hold(item);
    }
    followAll(it);
    // Comes after the recursion, which has already listed the removals of the parts inside.
    if constexpr (hasOwnElements) removals.push_back([=] { it.Remove(name); });
    // An earlier removal may have taken the object along, so the handle is asked first.
    if constexpr (requires { it.Delete(); }) removals.push_back([=] { it&& it.Delete(); });
  }
};

// Another kind of exception passes through and fails the test.
bool isRefusedAsGone(const Action& use) {
  try {
    use();
    return false;
  } catch (const YcObjectDisposedException&) {
  } catch (const YcFormatOutOfScopeException&) {
  } catch (const YcFilterOutOfScopeException&) {
  }
  return true;
}

// A kind of handle without any use fails as well, so a new one needs a matching USE line.
void expectAllGone(const HeldHandles& handles) {
  for (const auto& [kind, handle, uses] : handles.all) {
    EXPECT_FALSE(handle) << kind.name();
    EXPECT_FALSE(uses.empty()) << kind.name();
    for (const Action& use : uses) EXPECT_TRUE(isRefusedAsGone(use)) << kind.name();
  }
}

// Each task is its own group and has its own code, and a link joins the two. So there are groups,
// nodes and links to hold.
YcGantt groupedPlan() {
  YcGantt chart(support::testLook());
  chart.SetArrangement(YcArrangementType::ycArrangementTypeGroupwise);
  chart.GroupNodes(true);
  for (const char* const id : {"1", "2"})
    chart.InsertNodeRecord({id, "Task", march(1), march(4), 3, 0, id, id});
  chart.InsertLinkRecord({"1", "2"});
  chart.RenderPng();
  return chart;
}

TEST(Lifetimes, HandlesOutliveTheirObjectsTheirOwnersAndTheirControl) {
  auto chart = std::make_unique<YcGantt>(groupedPlan());
  HeldHandles handles;
  handles.followAll(*chart);
  chart->RenderPng();
  std::set<std::type_index> kinds;
  for (const auto& held : handles.all) kinds.insert(held.kind);
  // Members that don't compile are skipped silently, so this bound shows when a change makes the
  // search reach fewer kinds.
  EXPECT_GE(kinds.size(), 72u);

  // The answer is ignored: an owner's list may already be gone when its turn comes.
  for (const Action& remove : handles.removals) isRefusedAsGone(remove);
  for (const auto& [kind, handle, uses] : handles.all) {
    // The control still lives here, so a use may answer or be refused. It must not crash or throw
    // anything else.
    if (!handle) std::ranges::for_each(uses, isRefusedAsGone);  // getters may answer neutral values
  }
  // The chart must still draw without the removed parts.
  chart->RenderPng();
  chart = nullptr;
  expectAllGone(handles);
}

TEST(Lifetimes, AnotherConfigurationEndsAllHandles) {
  YcGantt chart = groupedPlan();
  HeldHandles handles;
  handles.followAll(chart);
  // The control itself lives on, yet handles to its former parts must not lead to the new ones.
  chart.Reset(YcResetAction::ycReloadConfiguration);
  expectAllGone(handles);
}

}  // namespace
}  // namespace support
