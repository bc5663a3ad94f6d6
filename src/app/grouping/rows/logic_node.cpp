/*
 * Ties a node to its two records and to the objects that show or schedule it. Boxes and the
 * scheduling activity are made on first demand and owned here, while grids and lines are only
 * listed. Seldom used data sits in a separate block: reading goes through rare(), which allocates
 * nothing for a node without one, and writing through provideRare(). When the second record or a
 * box is replaced, the dependent objects are brought along in the same call.
 */
#include "app/grouping/rows/logic_node.h"

#include <algorithm>

#include "app/appearance/tables/band_box.h"
#include "app/data/data_table.h"
#include "app/data/interface.h"
#include "app/data/record.h"
#include "app/data/relationships.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/model/records/chart_objects.h"
#include "app/model/selection/marked_field.h"
#include "wrapper/chart.h"
#include "wrapper/grids.h"
#include "wrapper/scheduling.h"

namespace app {
namespace {

// The type must occur in kGridAndLineTypes. For another one the result would be the length of that
// array, which is past the end of Rare::bases.
std::size_t indexOfBaseType(GridAndLineType type) {
  return std::ranges::find(kGridAndLineTypes, type) - std::begin(kGridAndLineTypes);
}

struct Activity : GfgsNode {
  Activity(GfgsProject& net, RyLogicNode& node) : GfgsNode(net), node(node) {}
  RyLogicNode& node;
};

}  // namespace

RyLogicNode::RyLogicNode(RyMultiProject& project, RyNode& record, RyNode& secondRecord,
                         NodeKind kind)
    : GfLogicNode(project, kind), record_(record), secondRecord_(&secondRecord) {
  setContextYcDCIndex(record.getYcDCIndex());
  setSecondYcDCIndex(secondRecord.getYcDCIndex());
}

RyLogicNode::~RyLogicNode() = default;

GfgsNode& RyLogicNode::provideGfgsNode(GfgsProject& net) {
  // The project counts only on the first call; later calls return the same activity, whatever
  // project they pass, until deleteGfgsNode.
  if (!schedulingNode_) schedulingNode_ = std::make_unique<Activity>(net, *this);
  return *schedulingNode_;
}

void RyLogicNode::deleteGfgsNode() { schedulingNode_.reset(); }

RyLogicNode* RyLogicNode::ofActivity(const GfgsNode& activity) {
  // The scheduler hands back plain GfgsNode references, so the kind is checked before the cast;
  // another kind of node gives null.
  const auto* const own = foundation::kindCast<const Activity>(&activity);
  return own ? &own->node : nullptr;
}

const RyLogicNode::Rare& RyLogicNode::rare() const {
  static const Rare& none = *new Rare;  // never destroyed: nodes may outlast it
  return rare_ ? *rare_ : none;
}

RyLogicNode::Rare& RyLogicNode::provideRare() {
  if (!rare_) rare_ = std::make_unique<Rare>();
  return *rare_;
}

void RyLogicNode::setUpdateBehaviorName(Text name) {
  // An empty name needs no block of its own, but if there is one, it must overwrite the former
  // name.
  if (rare_ || !name.empty()) provideRare().updateBehaviorName = std::move(name);
}

// The two indexes are handled separately. If the node has context 3, an object without one gets 3
// and an object with 5 keeps 5. If the node itself has none, the object loses its own.
void RyLogicNode::shareIndexesWith(GfDCUser& other) const {
  if (other.getContextYcDCIndex() == kNoContext || getContextYcDCIndex() == kNoContext) {
    other.setContextYcDCIndex(getContextYcDCIndex());
  }
  if (other.getSecondYcDCIndex() == kNoContext || getSecondYcDCIndex() == kNoContext) {
    other.setSecondYcDCIndex(getSecondYcDCIndex());
  }
}

void RyLogicNode::shareDataRecords(GfDCUser& other) const {
  if (record_.getDataTable().getInterface().hasExtendedDataTables()) {
    other.shareDataContainers(*this);
    return;
  }
  // Without extended tables there are just these two records, each set under its own table's
  // index.
  for (RyNode* const record : {&record_, secondRecord_}) {
    other.setDataContainer(record, record->getYcDCIndex());
  }
}

void RyLogicNode::setSecondRecord(RyNode& record) {
  secondRecord_ = &record;
  // The index stays the one from the constructor; only the record behind it changes. Boxes, grids
  // and lines hold their own reference to the record, so each must be told.
  const int index = getSecondYcDCIndex();
  setDataContainer(&record, index);
  for (const std::unique_ptr<RyBandBox>& box : bandBoxes_) {
    if (box) box->setDataContainer(&record, index);
  }
  for (const std::vector<GfGridAndLineBase*>& ofType : rare().bases) {
    for (GfGridAndLineBase* const base : ofType) base->setDataContainer(&record, index);
  }
}

int RyLogicNode::storeEntry(const wrapper::EntryToWrite& entry) {
  // The second record may still be the shared blank one. The node needs its own before the base
  // class stores the value.
  if (decryptGxDCEntry(entry.field).context == getSecondYcDCIndex()) provideSecondRecord(record_);
  return GfLogicNode::storeEntry(entry);
}

void RyLogicNode::entryWritten(int32_t entry) {
  if (Relationships* const relationships = record_.getDataTable().getRelationships())
    relationships->followEntry(*this, entry);
}

void RyLogicNode::delegateUpdate(GfChart& chart) {
  GfLogicNode::delegateUpdate(chart);
  for (const std::unique_ptr<RyBandBox>& box : bandBoxes_) {
    if (box) box->delegateUpdate(chart);
  }
  for (GfGridAndLineBase* const line : getGridAndLineBases(GridAndLineType::dateLine)) {
    // Hidden date lines are skipped, and the other types of grid aren't repainted here.
    if (line->get(GridAndLineAttr::visible)) chart.update(line);
  }
}

// Table rows

RyBandBox* RyLogicNode::getBandBox(RyTablePosition side) const {
  // The enum value serves as index into bandBoxes_, so none must be caught first.
  return side == RyTablePosition::none ? nullptr : bandBoxes_[static_cast<int>(side)].get();
}

RyBandBox* RyLogicNode::getAnyBandBox() const {
  RyBandBox* const left = getBandBox(RyTablePosition::left);
  return left ? left : getBandBox(RyTablePosition::right);
}

RyBandBox& RyLogicNode::provideBandBox(RyTablePosition side, GfChart& chart, bool* created) {
  const bool isNew = !getBandBox(side);
  if (isNew) {
    setBandBox(side, std::make_unique<RyBandBox>(chart, side));
    getBandBox(side)->set(BoxAttr::bandMarking, BandMarking::row);
  }
  if (created) *created = isNew;
  return *getBandBox(side);
}

void RyLogicNode::setBandBox(RyTablePosition side, std::unique_ptr<RyBandBox> box) {
  std::unique_ptr<RyBandBox>& own = bandBoxes_.at(static_cast<int>(side));
  // The former box has to give up its place in the chart while it still exists; the assignment
  // below deletes it.
  if (own && own->get(BoxAttr::isPlaced)) own->set(BoxAttr::placeAt, nullptr);
  own = std::move(box);
  // This also ends the waiting when the new box is null, so a removed row isn't made again unless
  // awaitBandBox is called anew.
  awaitsBandBox_.at(static_cast<int>(side)) = false;
  if (!own) return;
  own->setOwnerNode(this);
  shareIndexesWith(*own);
}

void RyLogicNode::removeBandBox(RyTablePosition side, RyBarChart& chart) {
  // Marking gets a reference to the box, so it must hear of the end before setBandBox deletes it.
  if (const RyBandBox* const box = getBandBox(side)) chart.markedField().rowEnds(*box);
  setBandBox(side, nullptr);
}

// Grids and lines

const std::vector<GfGridAndLineBase*>& RyLogicNode::getGridAndLineBases(
    GridAndLineType type) const {
  return rare().bases[indexOfBaseType(type)];
}

bool RyLogicNode::hasGridAndLineBases() const {
  return std::ranges::any_of(rare().bases, [](const auto& ofType) { return !ofType.empty(); });
}

void RyLogicNode::rememberGridAndLineBase(GfGridAndLineBase& base, GridAndLineType type) {
  std::vector<GfGridAndLineBase*>& ofType = provideRare().bases[indexOfBaseType(type)];
  if (std::ranges::find(ofType, &base) == ofType.end()) ofType.push_back(&base);
}

void RyLogicNode::forgetGridAndLineBase(const GfGridAndLineBase& base) {
  if (!rare_) return;
  // The caller doesn't say the type, so the lists of all types are searched. The object itself
  // isn't deleted.
  for (std::vector<GfGridAndLineBase*>& ofType : rare_->bases) std::erase(ofType, &base);
}

}  // namespace app
