/*
 * Holds the settings of a floating box and builds, shows and clears away its engine objects. The
 * settings live in slots described by a key table; the texts and the highlight are parts of their
 * own, read and written beside them. createGfObjectContainer has to come before createBox and
 * createLegend, because the box is hung into the container and shares its highlight. These objects
 * refer to one another, so removeFromChart takes them down in a fixed order, and the destructor
 * goes the same way.
 */
#include "app/appearance/boxes/object_container.h"

#include <algorithm>

#include "app/appearance/box.h"
#include "app/appearance/formats/layout_string.h"
#include "app/appearance/legend/legend_box.h"
#include "app/base/configuration/ini_file.h"
#include "app/settings/symbolic_names.h"
#include "app/settings/tools.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"
#include "wrapper/nodes.h"

namespace app {
namespace {

const KeyTable& boxKeys() {
  using B = RyObjectContainer;
  constexpr TextView kCorner = u"YC_TOP_LEFT";
  constexpr YCDefineContext kPoints = YCDefineContext::referencePoint;
  static constexpr Key kKeys[] = {
      {.slot = B::kUpdateBehaviorName,
       .name = u"UpdateBehaviorName",
       .refersTo = ElementType::updateBehavior},
      {.slot = B::kMoveable, .name = u"Moveable", .fresh = u"YES"},
      {.slot = B::kOrigin,
       .name = u"Origin",
       .fresh = kCorner,
       .ifEmpty = kCorner,
       .names = kPoints},
      {.slot = B::kRefPoint,
       .name = u"RefPoint",
       .fresh = kCorner,
       .ifEmpty = kCorner,
       .names = kPoints},
      {.slot = B::kXOffset, .name = u"XOffset", .fresh = u"0", .interactive = true},
      {.slot = B::kYOffset, .name = u"YOffset", .fresh = u"780", .interactive = true},
      {.slot = B::kDrawingPriority,
       .name = u"DrawingPriority",
       .fresh = u"100",
       .ifEmpty = u"100",
       .limits = {-100, 100}},
      {.slot = B::kVisible, .name = u"Visible", .fresh = u"YES"},
      {.slot = B::kFormatName,
       .name = u"FormatName",
       .refersTo = ElementType::boxFormat,
       .fresh = u"Standard",
       .keepsEmpty = true},
      {.slot = B::kResizing,
       .name = u"Resizing",
       .fresh = u"YC_NO",
       .names = YCDefineContext::boxResizing},
      {.slot = B::kAnchoringInteractionsAllowed, .name = u"AnchoringInteractionsAllowed"},
      {.slot = B::kAnchoringLineVisible, .name = u"AnchoringLineVisible"},
      {.slot = B::kNodeID, .name = u"NodeID"},
      {.slot = B::kFixingInteractionsAllowed},
      {.slot = B::kFixingDate},
  };
  // Allocated once and not freed, so the table is still there for boxes that are destroyed while
  // the program exits.
  static const KeyTable& table = *new KeyTable(kKeys, {.lastCompared = B::kUpdateBehaviorName});
  return table;
}

// Used in both directions: readExtras looks up the name, writeExtras the type. A type without a
// row would be written as an empty name.
struct BoxTypeName {
  BoxType type;
  TextView name;
};
constexpr BoxTypeName kBoxTypeNames[] = {{BoxType::text, u"BoxOC"},
                                         {BoxType::userSymbol, u"UsersymbolOC"},
                                         {BoxType::includedGraphic, u"InclgraphicOC"},
                                         {BoxType::legend, u"LegendOC"}};

}  // namespace

// Strips one pair of quotes that setText has put around the value: "ab" with its quotes has size
// 4, and substr(1, 2) gives ab. A lone quote character is no pair and comes back as it is, hence
// the test for size 2. An unknown field gives an empty text.
Text BoxTexts::getText(TextView field) const {
  const Entry* entry = lookup(field);
  if (!entry) return {};
  const Text& value = entry->value;
  const bool quoted = value.size() >= 2 && value.front() == u'"' && value.back() == u'"';
  return quoted ? value.substr(1, value.size() - 2) : value;
}

// An existing entry is replaced at its index, so the order of the list stays. An empty text is
// stored as two quote characters, not as a missing entry.
bool BoxTexts::setText(TextView field, TextView text) {
  Entry entry{Text(field), u'"' + Text(text) + u'"'};
  const int index = indexOfKey(field);
  return index >= 0 ? setEntry(index, std::move(entry)) : addEntry(entry.key, entry.value) >= 0;
}

bool BoxTexts::fitToFields(int count) {
  const std::uint64_t before = revision();
  // Runs from the back, because a removal shifts the entries behind it and would make a forward
  // loop skip one.
  for (int index = getIndexForLastMapEntry(); index >= 0; --index) {
    const int field = getFieldIndexByName(entries()[index].key);
    if (field < 0 || field >= count) removeAt(index);
  }
  for (int field = 0; field < count; ++field) {
    // Fields that already have an entry keep their text. With count 2 and entries for fields 0 and
    // 3, the first loop drops 3 and this one adds an empty text for 1.
    if (const Text name = getFieldNameByIndex(field); !lookup(name)) setText(name, {});
  }
  return revision() != before;
}

bool BoxTexts::readSettings(KlBAIniFile& ini, TextView section, TextView) {
  ini.setSection(section);
  readEntries(ini);
  // What has just been read equals what is stored, so it must not count as a change.
  setModified(false);
  return true;
}

void BoxTexts::writeInteractiveSettings(KlBAIniFile& ini, TextView section) {
  writeSettings(ini, section, true);
}

RyObjectContainer::RyObjectContainer() : RyAttributeEx(boxKeys()) {
  setElementSubType(static_cast<int>(BoxType::text));
}

// This and the destructor are defined here because the header merely declares RyBox and LegendBox,
// and deleting them through their pointers needs the complete types.
RyObjectContainer::RyObjectContainer(const RyObjectContainer&) = default;
RyObjectContainer::~RyObjectContainer() { removeFromChart(EngineObjects::deleted); }

void RyObjectContainer::setName(TextView name) {
  RyAttributeEx::setName(name);
  texts_.setName(name);
}

// Without a subtype the box becomes a text box. The highlight is a separate object that the key
// table doesn't cover, so its frame is set here by hand.
void RyObjectContainer::setDefaults(int subType) {
  RyAttributeEx::setDefaults(subType == kNoSubType ? static_cast<int>(BoxType::text) : subType);
  highlight_.setString(RyHighlight::kLineType, u"YC_SOLID");
  highlight_.setString(RyHighlight::kLineColor, u"YC_BLACK");
  highlight_.setLineThickness(1);
}

// For a section "X" the texts go to "XMap", while the highlight shares "X" with the box itself.
// Keys that both know therefore meet there; afterReading deals with one of them.
std::vector<OwnedPart> RyObjectContainer::parts(TextView section) {
  return {{.attribute = &texts_, .section = Text(section) + u"Map"},
          {.attribute = &highlight_, .section = Text(section)}};
}

// A missing type leaves the subtype as it is; an unknown name falls back to a text box.
void RyObjectContainer::readExtras(KlBAIniFile& ini) {
  const Text name = ini.readString(u"Type");
  if (name.empty()) return;
  const auto row = std::ranges::find(kBoxTypeNames, name, &BoxTypeName::name);
  setElementSubType(static_cast<int>(row == std::end(kBoxTypeNames) ? BoxType::text : row->type));
}

void RyObjectContainer::writeExtras(KlBAIniFile& ini) const {
  const auto row = std::ranges::find(kBoxTypeNames, getType(), &BoxTypeName::type);
  ini.writeString(u"Type", row == std::end(kBoxTypeNames) ? TextView() : row->name);
}

// "FormatName" in its section is the box's own, and no concern of the highlight.
void RyObjectContainer::afterReading() { highlight_.setString(RyHighlight::kFormatName, {}); }

// Its place

void RyObjectContainer::setXYOffset(Point offset) {
  setInt(kXOffset, offset.x);
  setInt(kYOffset, offset.y);
}

RyObjectContainer::Positioning RyObjectContainer::detectPositioning() const {
  if (isFixed()) return Positioning::fixed;
  // getAnchorNode asks the engine container, so a box with a node ID still counts as free until
  // that container exists and refers to a node.
  return !getNodeID().empty() && getAnchorNode() ? Positioning::anchored : Positioning::free;
}

void RyObjectContainer::setNodeID(TextView id) {
  setString(kNodeID, id);
  // The flag spoke of the former node. Only the stored ID changes here; the engine's reference
  // object stays what it was.
  concealment_.anchorHidden = false;
}

GfNode* RyObjectContainer::getAnchorNode() const {
  if (!container_) return nullptr;
  // The cast gives null when the reference object is something other than a node.
  return dynamic_cast<GfNode*>(container_->get(ContainerAttr::referenceObject));
}

bool RyObjectContainer::isAnchoringInteractionPossible() const {
  return areAnchoringInteractionsAllowed() && !isFixed();
}

// Date 0 stands for a box that isn't fixed. The vertical offset is the same slot that getXYOffset
// reads, so setFixing changes it for both.
RyObjectContainer::Fixing RyObjectContainer::getFixing(const GfObject& context) const {
  return {isFixed() ? RyTool::dateStringToULong(context, getString(kFixingDate)) : 0,
          getInt(kYOffset)};
}

void RyObjectContainer::setFixing(const GfObject& context, Fixing fixing) {
  // The flag belonged to the former date, and the box would stay hidden at the new one.
  concealment_.outsideOfArea = false;
  setString(kFixingDate, RyTool::dateULongToString(context, fixing.date));
  setInt(kYOffset, fixing.yOffset);
}

bool RyObjectContainer::isShown() const {
  return isVisible() && !concealment_.anchorHidden && !concealment_.outsideOfArea;
}

// In the engine

GfObjectContainer* RyObjectContainer::getGfObjectContainer() const { return container_.get(); }
GfObject* RyObjectContainer::getGfObject() const { return container_.get(); }
RyBox* RyObjectContainer::getBox() const { return box_.get(); }

GfObjectContainer& RyObjectContainer::createGfObjectContainer(GfChart& chart) {
  // A container taken out with EngineObjects::kept still has its handle and is merely inserted
  // again, with its box and highlight.
  if (container_ && container_->getHandle() != 0) {
    container_->insert();
    return *container_;
  }
  // A wrapper whose handle is 0 has lost its engine object. Box, legend and highlight were made
  // along with it, so they go too before a new container is built.
  removeFromChart(EngineObjects::deleted);
  container_ = std::make_unique<GfObjectContainer>(chart);
  GfHighlight& look = highlight_.getOrCreateGfHighlight(chart);
  look.set(HighlightAttr::patternBackgroundColor, int(Color::white));  // below hatched fields
  container_->set(ContainerAttr::hilite, &look);
  return *container_;
}

// Needs the container and dereferences it unchecked. An existing box is returned as it is,
// whatever chart and project are passed.
RyBox& RyObjectContainer::createBox(GfChart& chart, GfProject& project) {
  if (box_) return *box_;
  box_ = std::make_unique<RyBox>(chart, BoxMode::inRow, RyBox::Use::objectContainer, &project);
  box_->set(BoxAttr::addHilite, container_->get(ContainerAttr::hilite));
  container_->set(ContainerAttr::object, box_.get());
  // The container takes its size from the box, so no extent has to be set for it.
  container_->set(ContainerAttr::extentRule, ExtentRule::sizeOfObject);
  return *box_;
}

LegendBox& RyObjectContainer::createLegend(GfChart& chart, GfProject& project) {
  if (!legend_) legend_ = std::make_unique<LegendBox>(createBox(chart, project));
  return *legend_;
}

std::optional<BoxArea> RyObjectContainer::getBoxRectangle() const {
  const auto values = container_ ? container_->getValues(ContainerValues::world) : std::nullopt;
  if (!values) return {};
  const Point offset =
      BoxSize{values->width, values->height}.offsetOf(container_->get(ContainerAttr::origin));
  // The engine reports the place of the origin point, not of the corner. With x 500, y 300, a size
  // of 200 by 100 and an offset of (100, 50), the corner is (400, 250) and the opposite one (600,
  // 350).
  const Point corner{values->x - offset.x, values->y - offset.y};
  return BoxArea{corner.x, corner.y, corner.x + values->width, corner.y + values->height};
}

void RyObjectContainer::detachFromAnchor() {
  GfNode* anchor = getAnchorNode();
  if (!anchor) return;
  // An anchor was found, so the container exists; its parent is the chart it was constructed with.
  const auto& chart = static_cast<const GfChart&>(*container_->getParent());
  anchor->in(chart).set(ChartNodeAttr::detach, container_.get());
}

void RyObjectContainer::removeFromChart(EngineObjects objects) {
  if (!container_) return;
  if (objects == EngineObjects::kept) {
    container_->remove();
    return;
  }
  // Detaching needs the living container, so it comes first. The container goes before the box it
  // shows, the legend before the box it was built on, and the highlight after both of its users.
  // Clearing the marked name lets a new box start without a mark.
  detachFromAnchor();
  container_.reset();
  legend_.reset();
  box_.reset();
  highlight_.engine().releaseAll();
  markedField_.clear();
}

bool RyObjectContainer::markFormatField(TextView name) {
  if (!box_ || name == markedField_) return false;
  // The old mark must be taken off while its name is still known, since the next line overwrites
  // it.
  if (!markedField_.empty()) box_->set(BoxAttr::activeField, MarkType::none, markedField_);
  markedField_.assign(name);
  if (!markedField_.empty()) box_->set(BoxAttr::activeField, MarkType::shaded, markedField_);
  if (auto* chart = dynamic_cast<GfChart*>(container_->getParent()))
    chart->update(container_.get());
  return true;
}

}  // namespace app
