#include "engine/core/project/project.h"

#include <algorithm>

#include "engine/core/chart/chart.h"
#include "engine/core/chart/suspension.h"
#include "engine/core/data/data_container.h"
#include "engine/core/handles.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/project/placing.h"
#include "engine/core/project/project_link.h"
#include "engine/core/project/project_node.h"
#include "engine/core/project/project_system.h"
#include "engine/core/project/scheduling.h"
#include "engine/core/structure/structure.h"
#include "engine/graph/chart_node.h"
#include "engine/layout/link_layouter.h"
#include "engine/links/chart_link.h"
#include "engine/netchart/tree/tree_editing.h"
#include "foundation/core/boxes.h"
#include "foundation/core/fields.h"
#include "foundation/logic/tree.h"

namespace engine {
namespace {

void putOrRemove(KlObjectKeyDictionary& values, YcProjectNode& node, KlObject* value) {
  // The caller may pass the very value that is stored, and the dictionary may be its last holder.
  // Without this reference, removing the old entry could end the value before it is added again.
  const Ref<KlObject> held = value;
  if (values.atKey(&node)) values.removeKey(&node);
  if (value) values.addKey(&node, value);
}

// Callers may hold some of the objects beyond the life of their table.
void disown(const KlObjectTable* table) {
  // An object that outlives its table would otherwise go on pointing to the project as its
  // manager.
  for (KlRObj* object : objectsOf<KlRObj>(table)) object->setTableManager(nullptr);
}

// Of a loaded project: its nodes and links and what stands for them in charts know each other, and
// those charts are its own.
bool showsInOwnChartsOnly(const YcProject& project) {
  const KlObjectTable* const charts = project.findTable(ProjectTable::charts);
  const auto isOwn = [&](const YcChart* chart) { return charts && charts->contains(chart); };
  for (const YcProjectNode* node : project.getNodes()) {
    for (const Ref<YcStructNode>& shown : node->getChartNodes()) {
      // The way back is tested as well: a chart node listed here that stands for another node
      // means a damaged file.
      if (!isOwn(shown->getChart()) || projectNodeOf(*shown) != node) return false;
    }
  }
  for (const YcProjectLink* link : project.getLinks()) {
    for (const Ref<YcChartLink>& shown : link->getChartLinks()) {
      if (!isOwn(shown->getChart()) || shown->getProjectLink() != link) return false;
    }
  }
  return true;
}

}  // namespace

YcProject::YcProject(KlSystem* system)
    : KlRObj(system),
      fixedPositions_(make<KlObjectKeyDictionary>()),
      extraValues_(make<KlObjectKeyDictionary>()),
      generatedLinks_(make<KlSet>()),
      scheduling_(std::make_unique<Scheduling>(*this)) {
  makeStructures();
}

YcProject::~YcProject() noexcept {
  std::vector<Ref<YcChart>> charts;
  for (YcChart* chart : getCharts()) {
    if (chart->getProject() != this) continue;  // those of a file that failed to load
    // Needs the tables of nodes, links and structures, so the charts are emptied before any table
    // is deleted.
    emptyChart(*chart);
    charts.emplace_back(chart);
  }
  // The references in `charts` keep the charts alive beyond their table.
  deleteTable(slot(ProjectTable::charts));
  // They end with their project in sight. One that a caller holds goes on without.
  constexpr uint32_t heldHereAlone = 2;  // counts start at 1
  for (Ref<YcChart>& chart : charts) {
    // The initial 1 and the reference in `charts` make 2. At 3 someone else holds the chart too,
    // and it must forget a project that is about to end.
    if (chart->referenceCount() > heldHereAlone) chart->setTableManager(nullptr);
    chart = nullptr;
  }
  for (Ref<KlObjectTable>& table : tables_) {
    disown(table.get());
    deleteTable(table);
  }
}

YcProject* YcProject::of(const KlRObj& object) { return ownerOf<YcProject>(object); }

// Charts and projects are asked directly; other objects are judged by the owner of their table,
// which may be a project, a chart or, as for links, a structure. What has no such owner is not
// foreign.
bool YcProject::isForeign(const KlObject& object) const {
  const KlRObj* const named = object.getRefObj();
  if (!named) return false;
  if (kindCast<const YcProject>(&object)) return &object != this;
  if (const auto* const chart = kindCast<const YcChart>(&object))
    return chart->getProject() != this;
  KlTableManager* const owner = named->getTableManager();
  if (const auto* const project = kindCast<YcProject>(owner)) return project != this;
  if (const auto* const chart = kindCast<YcChart>(owner)) return chart->getProject() != this;
  const auto* const structure = kindCast<YcStructure>(owner);
  return structure && structure->getProject() != this;
}

void refuseForeign(const YcChart& chart, const KlObject* object) {
  // A null object and a chart without a project pass, as there is nothing to compare.
  const YcProject* const project = chart.getProject();
  if (object && project && project->isForeign(*object)) refuse(Result::foreignObject);
}

void YcProject::makeStructures() {
  mainTree_ = make<YcStructure>(getSystem(), StructureKind::tree);
  mainNet_ = make<YcStructure>(getSystem(), StructureKind::net);
  rootNode_ = make<YcProjectNode>(getSystem());
  adoptStructures();
}

// Shared by new and loaded projects. The root node lies in no table, so nothing else here would
// give it the project as its manager, and getNodes does not list it. It is put into the tree, not
// into the net.
void YcProject::adoptStructures() {
  mainTree_->setTableManager(this);
  mainNet_->setTableManager(this);
  rootNode_->setTableManager(this);
  mainTree_->addNode(*rootNode_);
}

std::vector<YcProjectNode*> YcProject::getNodes() const {
  return objectsOf<YcProjectNode>(findTable(ProjectTable::nodes));
}

std::vector<YcChart*> YcProject::getCharts() const {
  return objectsOf<YcChart>(findTable(ProjectTable::charts));
}

// Links are kept by their structures, so they are gathered into a new list. Callers can remove
// chart links while they walk through it.
std::vector<YcProjectLink*> YcProject::getLinks() const {
  std::vector<YcProjectLink*> links;
  for (const YcStructure* structure : getStructures()) {
    for (YcProjectLink* link : structure->getLinks()) links.push_back(link);
  }
  return links;
}

// The cast rests on the main tree being of kind tree: makeStructures makes it so, and reorganize
// rejects a loaded one that is not.
KlTree& YcProject::getTree() const { return static_cast<KlTree&>(mainTree_->getLogicStructure()); }

YcStructure& YcProject::getDefaultStructure(const YcChart& chart) const {
  return chart.isTreeChart() ? *mainTree_ : *mainNet_;
}

std::vector<YcStructure*> YcProject::getStructures() const {
  std::vector<YcStructure*> all = objectsOf<YcStructure>(findTable(ProjectTable::structures));
  // The two main structures lie outside of the table and come first, tree before net.
  all.insert(all.begin(), {mainTree_.get(), mainNet_.get()});
  return all;
}

std::vector<YcStructure*> YcProject::getStructuresWith(const YcProjectNode& node) const {
  std::vector<YcStructure*> structures = getStructures();
  std::erase_if(structures, [&](const YcStructure* structure) { return !structure->holds(node); });
  return structures;
}

void YcProject::deleteChart(YcChart& chart) {
  // A chart that others hold must be refused before it is emptied. Structures let go of it then.
  constexpr int ofTableAndNobody = 2;
  // Each structure that has a part for this chart accounts for one more reference. With two of
  // them 1 + 1 + 2 = 4 is still allowed, and 5 means that someone else holds the chart.
  const auto ofStructures = std::ranges::count_if(
      getStructures(), [&](const YcStructure* each) { return each->findChartStructure(chart); });
  if (chart.referenceCount() > ofTableAndNobody + ofStructures) refuse(Result::stillInUse);
  emptyChart(chart);
  deleteObject(&chart);
}

void YcProject::emptyChart(YcChart& chart) {
  if (chart.isOutputActive()) chart.output().endOutput();  // while its bars are still whole
  // Not lifted again here, since the chart is about to end.
  chart.setUpdatesSuspended(Updates::forDeletion, true);
  // Emptied first, so that no link waits for routing when its chart link is removed.
  chart.routingQueue().clear();
  dropChartLinks(chart);
  dropChartNodes(chart);
  chart.shutDown();
}

void YcProject::dropChartLinks(YcChart& chart) {
  detachTreeLinks(chart);
  for (YcProjectLink* link : getLinks()) link->removeChartLink(chart, true);
  // The default link comes from the project system and lies in no structure, so the loop above
  // misses it. The same goes for the default node in dropChartNodes.
  YcProjectSystem::of(getSystem()).getDefaultLink().removeChartLink(chart, true);
  // Releases the references that deleteChart counted.
  for (YcStructure* structure : getStructures()) structure->removeChartStructure(chart);
}

void YcProject::dropChartNodes(YcChart& chart) {
  for (YcProjectNode* node : getNodes()) node->removeChartNode(chart);
  rootNode_->removeChartNode(chart);  // callers reach it through its links
  YcProjectSystem::of(getSystem()).getDefaultNode().removeChartNode(chart);
}

void YcProject::resetStructures() {
  for (YcChart* chart : getCharts()) {
    const SuspendUpdates suspended(*chart, Updates::layout);
    dropChartLinks(*chart);
    // The nodes must leave their bands while the project still knows their chart nodes, for the
    // list is made from these. Their links are gone by now, so there are none to mark.
    for (YcStructNode* chartNode : collectShownChartNodes(*chart)) {
      removeNodeFromChart(*chartNode, false);
    }
    dropChartNodes(*chart);
    chart->invalidateAll();
  }
  for (YcStructure* structure : getStructures()) structure->clear();
  // These hold entries for nodes and links that are about to go, so they are emptied along with
  // them.
  fixedPositions_->clear();
  extraValues_->clear();
  generatedLinks_->clear();
  // Replaces the main tree, the main net and the root. Structures in the table stay, but are
  // empty.
  makeStructures();
  emptyTable(ProjectTable::nodes);
  emptyTable(ProjectTable::dataContainers);
  requestTreeLayouts(*this);
}

// A table that does not exist is not made. Otherwise a new one of the same kind takes its place,
// after the objects have been released from the old one.
void YcProject::emptyTable(ProjectTable table) {
  if (!findTable(table)) return;
  disown(findTable(table));
  for (KlObject* object : objectsOf<KlObject>(findTable(table))) object->detach();
  slot(table) = createTable(getTableKind(table), true);
}

// 0 stands for no fixed position, as stored ones start at 1.
int32_t YcProject::getFixedPosition(const YcProjectNode& node) const {
  const auto* const position = dynamic_cast<const KlInteger*>(fixedPositions_->atKey(&node));
  return position ? position->value() : 0;
}

void YcProject::setFixedPosition(YcProjectNode& node, int32_t position) {
  // Anything below 1 removes the entry: after -2 getFixedPosition gives 0, after 3 it gives 3.
  putOrRemove(*fixedPositions_, node, position < 1 ? nullptr : new KlInteger(position));
}

KlObject* YcProject::getExtraValue(const YcProjectNode& node) const {
  return extraValues_->atKey(&node);
}

void YcProject::setExtraValue(YcProjectNode& node, KlObject* value) {
  putOrRemove(*extraValues_, node, value);
}

void YcProject::setCalendarTextDC(YcDataContainer* texts) { calendarTexts_ = texts; }

// Both loads and saves, so the order of the calls is the format of the archive, and moving one
// would make existing archives unreadable. Conditions on the version let older archives pass over
// what they do not contain.
void YcProject::fields(Fields& f) {
  using enum ProjectTable;
  Archive& archive = f.archive();
  const auto olderThan = [&](int day, int month, int year) {
    // False when saving, so the old forms are read but not written.
    return f.loading() && archive.isVersionBefore(day, month, year);
  };

  f.ref(slot(dataContainers)).ref(slot(nodes));
  // Links once had a table of their own. It is kept here until reorganize hands them to the
  // structures.
  if (olderThan(11, 5, 1993)) f.ref(oldLinks_);
  f.ref(slot(charts));
  structureField(f, mainTree_);
  f.required(rootNode_);
  structureField(f, mainNet_);
  if (!f.loading() || !archive.isVersionEqual(29, 6, 1992)) nameField(f);

  f.since(11, 5, 1993).ref(slot(structures));
  f.since(21, 6, 1993).ref(slot(layouters));
  f.since(9, 8, 1993).ref(slot(axes)).ref(slot(sections));
  f.since(26, 3, 1994)
      .ref(slot(calendars))
      .ref(slot(profiles))
      .ref(slot(intervals))
      .ref(slot(times));
  // Reads a value and drops it. Left out, the fields after it would be read from the wrong place
  // in those archives.
  if (olderThan(2, 9, 1996) && !olderThan(9, 4, 1994)) archive.load();  // no longer in use
  f.since(30, 11, 1995).ref(slot(userSymbols));
  f.since(15, 5, 1996).ref(slot(graphics));

  f.since(11, 12, 1996).required(fixedPositions_);
  f.since(1, 1, 1997).required(extraValues_);
  f.since(3, 3, 1997).required(generatedLinks_);
  f.since(29, 9, 1998).ref(calendarTexts_);
  Fields schedule = f.since(17, 3, 1999);
  scheduling_->fields(schedule);
  f.since(28, 3, 2001).i16(layoutRankKey.type).i32(layoutRankKey.timeUnit);
  // Came later than its neighbours but lies between them, so the version is set forward here and
  // back again for the next line.
  f.since(5, 5, 2015).i16(layoutRankKey.container);
  f.since(28, 3, 2001).i16(layoutRankKey.entry).i32(layoutRankKey.divisor);
  KlRObj::fields(f);
  if (f.loading()) archive.addToReorganize(this, 1);
}

// Older archives hold the bare logic structure, which is wrapped in a new YcStructure. If there is
// none, the member stays as it was.
void YcProject::structureField(Fields& f, Ref<YcStructure>& structure) {
  if (!f.loading() || !f.archive().isVersionBefore(11, 5, 1993)) {
    f.required(structure);
  } else if (auto* const logic = f.archive().load<KlLogicStructure>()) {
    structure = make<YcStructure>(getSystem(), *logic);
  }
}

void YcProject::nameField(Fields& f) {
  Ref<KlString> stored = f.loading() ? nullptr : make<KlString>(name);
  f.ref(stored);
  // The text is taken over when loading is complete, and the captured reference keeps the string
  // alive until then. Without a stored string the name stays unchanged.
  if (f.loading() && stored) f.archive().whenLoaded([this, stored] { name = *stored; });
}

void YcProject::reorganize() {
  // Comes before the adoption, as the other methods rely on it: getTree casts without a test, and
  // the main tree and net must be two structures.
  if (!mainTree_->isTree() || mainTree_ == mainNet_ || !showsInOwnChartsOnly(*this)) {
    fail(Result::corruptedArchive, this, "YcProject::readFrom: corrupted input stream !");
  }
  adoptStructures();
  for (const Ref<KlObjectTable>& table : tables_) {
    if (table) registerTableObjects(*table);
  }
  // Last, because the links go into structures that must already belong to the project.
  if (oldLinks_) adoptOldLinks();
}

void YcProject::adoptOldLinks() {
  // Taken out of the member, so that the links are not adopted twice and the old table is released
  // at the end.
  const Ref<KlObjectTable> old = std::exchange(oldLinks_, nullptr);
  const TableType kind = typeOf(old.get()) == none ? library : typeOf(old.get());
  mainTree_->createLinkTable(kind);
  mainNet_->createLinkTable(kind);
  for (YcProjectLink* link : objectsOf<YcProjectLink>(old.get())) {
    const LinkKind oldKind = link->getKind();
    link->setKind(LinkKind::standard);
    // The old kind told where a link belonged. Links of other kinds get no place in a structure.
    if (oldKind != LinkKind::inTree && oldKind != LinkKind::inNet) continue;
    YcStructure& structure = oldKind == LinkKind::inTree ? *mainTree_ : *mainNet_;
    // The link keeps the key it had in the old table, so it can still be found by it.
    structure.findLinkTable()->addWithKeyOf(*old, link, link);
  }
  // The structures have to take in the links that were just added to their tables.
  mainTree_->reorganize();
  mainNet_->reorganize();
}

}  // namespace engine
