// A work breakdown of four levels, made through the engine's interface: tree_chart FOLDER

#include <cstdio>
#include <exception>
#include <filesystem>
#include <string>
#include <vector>

#include "engine_looks.h"
#include "vocabulary/chart.h"
#include "vocabulary/data.h"
#include "vocabulary/field.h"
#include "vocabulary/format.h"
#include "vocabulary/link.h"
#include "vocabulary/node.h"
#include "vocabulary/project.h"

using namespace support;

namespace {

// How add() treats a package: collapsed closes the node over its children, beside inserts it as a
// right child and not as the last one, and piled puts it on the common pile.
enum class Shown { open, collapsed, beside, piled };

// The level is the depth in the tree and also the index into looks_, so it must lie between 0 and
// 3.
struct Package {
  int level;
  YcText name;
  Shown shown = Shown::open;
};

// The order makes the tree: the parent of a package is the nearest one before it that is a level
// higher up. So a level may grow by only one from entry to entry, while it may drop by several.
const Package kPackages[] = {
    {0, u"New school"},
    {1, u"Planning"},
    {2, u"Site survey"},
    {2, u"Design"},
    {3, u"Floor plans"},
    {3, u"Statics"},
    {2, u"Permits", Shown::collapsed},
    {3, u"Building permit"},
    {3, u"Fire safety"},
    {1, u"Shell"},
    {2, u"Groundwork"},
    {3, u"Excavation"},
    {3, u"Foundations"},
    {2, u"Walls"},
    {2, u"Roof"},
    {1, u"Interior"},
    {2, u"Services"},
    {3, u"Heating"},
    {3, u"Plumbing"},
    {3, u"Wiring"},
    {2, u"Classroom 1", Shown::piled},
    {2, u"Classroom 2", Shown::piled},
    {2, u"Classroom 3", Shown::piled},
    {2, u"Gym"},
    {1, u"Grounds"},
    {2, u"Playground"},
    {2, u"Bicycle shed"},
    {2, u"Garden"},
    {1, u"Handover"},
    {2, u"Inspection"},
    {2, u"Snagging"},
    {2, u"Training"},
    {2, u"Manuals"},
    {2, u"Moving in"},
    {2, u"Opening day"},
    {1, u"Steering group", Shown::beside},
};

constexpr int kNameEntry = 0;

class Breakdown {
 public:
  // The rebuilding of the tree is switched off until the last package is in, so it is arranged
  // once and not after each insertion.
  Breakdown() {
    chart_.set(ChartAttr::treeRebuildOn, false)
        .set(ChartAttr::showsExpandButtons, true)
        .set(ChartAttr::expandButtonHilite, lookOf(chart_, 0xFFFFFF, kLineColor))
        .set(ChartAttr::parentRowDistance, 400)
        .set(ChartAttr::listIndent, 150)
        .set(ChartAttr::treeColumnDistance, 200);
    // Handle 0 names no single node. The nodes get no format of their own in add(), so they depend
    // on this setting, and the links depend on the next one in the same way.
    client_.object<NodeAttr>(0).in(chart_).set(ChartNodeAttr::format, nameFormat());
    client_.object<LinkAttr>(0).in(chart_).set(ChartLinkAttr::addHilite,
                                               lookOf(chart_, 0, kLineColor));
    for (const Package& package : kPackages) add(package);
    chart_.set(ChartAttr::treeRebuildOn, true);
  }

  void wrapLists() { chart_.set(ChartAttr::wrapsLists, true); }

  void draw(const std::filesystem::path& file) const { drawWholeChart(chart_, file); }

 private:
  static constexpr uint32_t kLineColor = 0x44506A;

  void add(const Package& package) {
    const auto record = project_.create<DataContainerAttr>(DataContainerKind::stored);
    check(ycWriteDCEntryString(client_, record, kNameEntry, package.name));
    const auto node = project_.create<NodeAttr>(NodeKind::standard).in(chart_);
    node.set(NodeAttr::dataContainer, record).set(ChartNodeAttr::addHilite, looks_[package.level]);

    const bool beside = package.shown == Shown::beside;
    // Cuts the path back to the ancestors of this package. After "Statics" on level 3 the path has
    // four nodes; "Permits" on level 2 shortens it to "New school" and "Planning", and the latter
    // becomes its parent. On level 0 the path is empty and the parent is 0.
    ancestors_.resize(package.level);
    check(ycInsertNode(client_, node,
                       int32_t(beside ? TreePlace::rightChild : TreePlace::lastChild),
                       ancestors_.empty() ? 0 : ancestors_.back()));
    ancestors_.push_back(node);

    // Only the main branches are set to vertical; their children are then listed below one
    // another.
    if (package.level == 1) node.set(ChartNodeAttr::arrangement, TreeArrangement::vertical);
    if (package.shown == Shown::collapsed) node.set(ChartNodeAttr::expansion, Expansion::collapsed);
    if (package.shown == Shown::piled) node.set(ChartNodeAttr::pile, pile_);
  }

  Handle nameFormat() const {
    const auto format = chart_.create<FormatAttr>(FormatKind::node);
    format.set(FormatAttr::layoutDefinition, u"[[$name]]")
        .set(FormatAttr::allMargins, 150)
        .set(FormatAttr::shadowColor, Color::grey);  // of the pile
    showName(format, kNameEntry, 2500);
    return format;
  }

  // The order of these members matters: the project needs the client, the chart needs the project,
  // and the pile and the looks need those before them.
  const Client client_;
  const Object<ProjectAttr> project_ = client_.create<ProjectAttr>();
  const Object<ChartAttr> chart_ = project_.create<ChartAttr>(ChartKind::tree);
  const Object<NodeAttr> pile_ = project_.create<NodeAttr>(NodeKind::pile);
  const Handle looks_[4] = {lookOf(chart_, 0xF2B134, 0x8A5A00), lookOf(chart_, 0x9CC3F0, 0x2F6DB5),
                            lookOf(chart_, 0xE3E9F2, 0x8A94A6),
                            lookOf(chart_, 0xFFFFFF, 0x8A94A6)};  // by level
  std::vector<Handle> ancestors_;
};

}  // namespace

int main(int argc, char** argv) try {
  const std::filesystem::path folder = argc > 1 ? argv[1] : ".";
  Breakdown breakdown;
  breakdown.draw(folder / "tree_chart.png");
  // The second picture shows the same tree with its lists wrapped, so this must come after the
  // first drawing.
  breakdown.wrapLists();
  breakdown.draw(folder / "tree_chart_wrapped.png");
} catch (const std::exception& error) {
  std::fprintf(stderr, "tree_chart: %s\n", error.what());
  return 1;
}
