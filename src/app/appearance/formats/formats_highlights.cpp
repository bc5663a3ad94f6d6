/*
 * Keeps the lists of node, box, line and link formats and of node appearances, and brings changes
 * in them into the chart. RyFormatsHighlights owns one handler for each list and reads and writes
 * all but the link formats. Node formats have to be read before node appearances, because an
 * appearance refers to its format by name and loses the reference if that format isn't there.
 * After reading, the appearances are also put in order, so that the list begins with one that
 * bears the standard ID.
 */
#include "app/appearance/formats/formats_highlights.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/grouping/group_handler.h"
#include "app/grouping/operations/group_grids.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/time_scale_handler.h"

namespace app {
namespace {

// An earlier version wrote this section by mistake.
void deleteStraySection(KlBAIniFile& ini, const Text& baseName) {
  // The "%d" is part of the name and is not filled in: for the base name BAR_NODE_FORMAT the
  // section is "BAR_NODE_FORMAT_%d_1".
  ini.deleteSection(baseName + u"_%d_1");
}

// Line grids label their lines in a line format.
void refreshLineGrids(RyBarChart& chart) {
  // An installed time scale is installed anew first. Then the bases of line grids are removed and
  // built again, while the selection leaves other kinds of grids and lines alone.
  RyTimeScaleHandler& scales = chart.getTimeScaleHandler();
  if (scales.isInstalled()) scales.installCurrentScaleIntoChart();
  const GridSelection lineGrids{GridAndLineType::lineGrid};
  removeGridAndLineBases(chart.getGroupHandler(), lineGrids);
  updateGridAndLineBases(chart.getGroupHandler(), lineGrids);
}

RyHandler::Description listOf(ElementType type, TextView baseName) {
  return {.type = type, .baseName = baseName, .registers = true};
}

}  // namespace

std::unique_ptr<RyAttribute> RyFormatHandler::newElement() const {
  return std::make_unique<RyFormat>(interface_);
}

// One class serves several lists, so without a subtype the element type of this handler takes its
// place.
std::unique_ptr<RyAttribute> RyFormatHandler::newElementWithDefaults(TextView name,
                                                                     int subType) const {
  return ElementHandler::newElementWithDefaults(
      name, subType == kNoSubType ? static_cast<int>(getElementType()) : subType);
}

// Has to happen before reading, or the stray section could be taken for an element. Only node
// formats are concerned.
void RyFormatHandler::beforeReadElements(KlBAIniFile& ini) {
  if (getElementType() == ElementType::nodeFormat) deleteStraySection(ini, getSectionBaseName());
}

bool RyFormatHandler::initializeDefaultElement(RyAttribute& element) {
  // The cast holds because newElement creates nothing but RyFormat.
  auto& format = static_cast<RyFormat&>(element);
  // Set before the type is looked at, so the element bears the standard name even when the answer
  // is false.
  format.setName(kStandardName);
  switch (getElementType()) {
    case ElementType::nodeFormat:
      format.setString(RyFormat::kLayoutString, u"[[$00]]");
      format.setString(RyFormat::kFieldHorAlignments, u"YC_LEFT");
      format.setString(RyFormat::kFieldVerAlignments, u"YC_TOP");
      format.setInt(RyFormat::kFieldFontsSizes, 10);
      format.setInt(RyFormat::kAllFieldMargins, 30);
      format.setInt(RyFormat::kBitmapFilenameFields, kNoField);
      return true;
    case ElementType::boxFormat:
      format.setDefaults(ElementType::boxFormat);
      // Comes after setDefaults, so that the 4 lines are not replaced by a default.
      format.setInt(RyFormat::kFieldNoOfLines, 4);
      return true;
    case ElementType::lineFormat:
      format.setDefaults(ElementType::lineFormat);
      return true;
    default:
      return false;
  }
}

// Box and line formats keep their standard name; the standard node format may be renamed.
bool RyFormatHandler::isNameFixed(TextView name) const {
  const bool isNamed =
      getElementType() == ElementType::boxFormat || getElementType() == ElementType::lineFormat;
  return isNamed && name == kStandardName;
}

// The effort follows the use of the format: node formats update the whole chart, box formats apply
// the object containers of the project again, line formats rebuild line grids. For link formats
// nothing happens here.
void RyFormatHandler::applyToChart(RyBarChart& chart) {
  switch (getElementType()) {
    case ElementType::nodeFormat:
      chart.update();
      break;
    case ElementType::boxFormat:
      chart.getProject().getObjectContainerHandler().applyAllObjectContainers(chart);
      break;
    case ElementType::lineFormat:
      refreshLineGrids(chart);
      break;
    default:
      break;
  }
}

// Holds the node formats by reference, to look up format names after reading; they must live as
// long as this handler.
RyNodeAppearanceHandler::RyNodeAppearanceHandler(RyGlobalDataHolder& holder,
                                                 const RyFormatHandler& formats)
    : ElementHandler(listOf(ElementType::nodeAppearance, u"BAR_NODE_HIGHLIGHT"), &holder),
      formats_(formats) {}

void RyNodeAppearanceHandler::applyToChart(RyBarChart& chart) { chart.update(); }

void RyNodeAppearanceHandler::beforeReadElements(KlBAIniFile& ini) {
  deleteStraySection(ini, getSectionBaseName());
}

// Relies on the node formats having been read, as dropUnknownFormat looks names up there. The
// standard appearance is added before the loop, so it gets a position, a filter and a check of its
// format like the others.
void RyNodeAppearanceHandler::afterReadElements() {
  if (!findById(kStandardId)) addStandardAppearance();
  int position = 0;
  for (RyHighlight& appearance : *this) {
    dropUnknownFormat(appearance);
    // Positions count from 1 in list order, whatever was stored.
    appearance.setInt(RyHighlight::kPosition, ++position);

    // These ID strings used to say where an appearance applies; now its filter does.
    const Text& id = appearance.getIDString();
    // The standard ID turns into the filter that applies always, the other two into the one for
    // collapsed interfaces.
    if (id == kStandardId || id == kCollapsedId || id == u"RY_INTERFACE") {
      appearance.setString(RyHighlight::kFilterName,
                           id == kStandardId ? kAlways : kInterfaceCollapsed);
      // Must come last, because `id` refers to the string that is emptied here.
      appearance.setIDString({});
    }
  }
  // The first appearance gets the standard ID, even if another one had it before; the loop has
  // taken it from that one. The list can't be empty, since a missing standard was added above.
  at(0)->setIDString(kStandardId);
}

void RyNodeAppearanceHandler::addStandardAppearance() {
  using H = RyHighlight;
  static constexpr std::pair<Slot, TextView> kValues[] = {
      {H::kFormatName, kStandardName},
      {H::k3DEffect, u"YC_OFF"},
      {H::kLineType, u"YC_SOLID"},
      {H::kFillPattern, u"YC_NO_PATTERN"},
      {H::kStrikeThrough, u"YC_NONE"},
      {H::kFrameShape, u"YC_RECTANGLE"},
      {H::kShadow, u"YC_OFF"},
      {H::kDoubleFeature, u"YC_OFF"},
      {H::kPileDepth, u"0"},
      {H::kLineWidth, u"1"},
      {H::kLineColor, u"RGB(0,0,0)"},
      {H::kSeparationLineColor, u"RGB(0,0,0)"},
      {H::kShadowColor, u"RGB(0,0,0)"},
      {H::kPatternBackground, u"RGB(224,224,224)"},
      {H::kVisibleInLegend, u"YC_YES"},
  };
  auto standard = std::make_unique<RyHighlight>();
  // An appearance without the standard ID may already use the standard name, so a free one is
  // made.
  standard->setName(getElementList().makeUniqueName(kStandardName));
  standard->setIDString(kStandardId);
  for (const auto& [slot, text] : kValues) standard->setString(slot, text);
  // At the head, it receives position 1 and keeps the standard ID at the end of afterReadElements.
  getElementList().AddHead(std::move(standard));
}

void RyNodeAppearanceHandler::dropUnknownFormat(RyHighlight& appearance) const {
  // A copy, because the message below still quotes the name after the slot has been emptied. An
  // empty name means no format and is accepted.
  const Text format = appearance.getString(RyHighlight::kFormatName);
  if (format.empty() || formats_.find(format)) return;
  appearance.setString(RyHighlight::kFormatName, {});
  KlBAMessenger::showError(
      formatText(u"%s \"%s\" uses the non-existent node annotation \"%s\". The node annotation "
                 u"entry is corrected to \"%s\".",
                 {u"The highlight", appearance.getName(), format, u"<not specified>"}));
}

RyFormatsHighlights::RyFormatsHighlights(RyGlobalDataHolder& holder, const RyInterface& interface,
                                         const RyDataTableHandler& tables)
    : interface_(interface),
      tables_(tables),
      nodeFormats_(listOf(ElementType::nodeFormat, u"BAR_NODE_FORMAT"), &interface, &holder),
      nodeAppearances_(holder, nodeFormats_),
      boxFormats_(listOf(ElementType::boxFormat, u"BOX_OC_FORMAT"), &interface, &holder),
      lineFormats_(listOf(ElementType::lineFormat, u"LINE_FORMAT"), &interface, &holder),
      linkFormats_({.type = ElementType::linkFormat, .baseName = u"LINK_APP_FORMAT"}, &interface,
                   &holder) {}

// The node formats go first: reading the appearances drops references to formats that are not in
// the list yet. Link formats are neither read here nor written below.
void RyFormatsHighlights::readSettings(KlBAIniFile& ini) {
  nodeFormats_.readSettings(ini);
  nodeAppearances_.readSettings(ini);
  boxFormats_.readSettings(ini);
  lineFormats_.readSettings(ini);
}

void RyFormatsHighlights::writeSettings(KlBAIniFile& ini) {
  nodeFormats_.writeSettings(ini);
  nodeAppearances_.writeSettings(ini);
  boxFormats_.writeSettings(ini);
  lineFormats_.writeSettings(ini);
}

// Answers null for a type that none of the five handlers has.
RyHandler* RyFormatsHighlights::getHandler(ElementType type) {
  for (RyHandler* handler : std::initializer_list<RyHandler*>{
           &nodeFormats_, &nodeAppearances_, &boxFormats_, &lineFormats_, &linkFormats_}) {
    if (handler->getElementType() == type) return handler;
  }
  return nullptr;
}

}  // namespace app
