/*
 * Translates the stored settings of links into engine highlights and label formats. An appearance
 * keeps its settings as texts in slots that a key table describes, and owns a highlight that is
 * stored in a section of its own. The handler creates the engine highlight on first demand and
 * refills it on update, together with the label format found among the translator's link formats.
 * Before elements are read, missing routing entries are written into an in-memory configuration,
 * so that the reading that follows finds a routing in each section.
 */
#include "app/appearance/links/link_appearance.h"

#include <algorithm>

#include "app/appearance/formats/format_translation.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/base/configuration/ini_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/links/chart_links.h"
#include "app/settings/global_data.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/appearance.h"
#include "wrapper/chart.h"

namespace app {
namespace {

using Appearance = RyLinkAppearance;

// Serves both as the base name of the handler's sections and as the text that parts() replaces, so
// the two stay in step through this one constant.
constexpr TextView kLinkAppearanceSections = u"Link_Appearance";
constexpr TextView kRoutingKey = u"RoutingType";
constexpr TextView kNameNotUniqueMessage =
    u"The name %s for link appearance is not unique.\n\nPlease check the configuration file(s).";

// clang-format off
constexpr Key kLinkAppearanceKeys[] = {
    {.slot = Appearance::kFilterName, .name = u"FilterName", .refersTo = ElementType::filter,
     .keepsEmpty = true},
    {.slot = Appearance::kVisible, .name = u"Visible", .fresh = u"YES", .missing = u"YES"},
    {.slot = Appearance::kPrePortSymbol, .name = u"PrePortSymbol", .fresh = u"0", .missing = u"0"},
    {.slot = Appearance::kSucPortSymbol, .name = u"SucPortSymbol", .fresh = u"0", .missing = u"0"},
    {.slot = Appearance::kPrePortLayerName, .name = u"PrePortLayerName",
     .refersTo = ElementType::layer, .keepsEmpty = true},
    {.slot = Appearance::kSucPortLayerName, .name = u"SucPortLayerName",
     .refersTo = ElementType::layer, .keepsEmpty = true},
    {.slot = Appearance::kRoutingType, .name = kRoutingKey, .fresh = u"-1",
     .ifEmpty = u"YC_ORTHOGONAL", .names = YCDefineContext::linkRouting, .keepsEmpty = true},
};
// clang-format on

const KeyTable& linkAppearanceKeys() {
  // Made by the first call and never deleted, so the table is still there for appearances that are
  // destroyed while the program ends.
  static const KeyTable& table = *new KeyTable(kLinkAppearanceKeys);
  return table;
}

TextView nameOfRouting(RoutingKind routing) {
  return RyDefineMapper::getYCDefineString(YCDefineContext::linkRouting, routing);
}

// Only other charts than Gantt charts label their links.
RyFormat* labelFormatOf(const EngineContext& context, RyLinkAppearance& appearance) {
  if (context.chart.get(ChartAttr::kind) == ChartKind::bar) return nullptr;
  return context.translator.linkFormats().findReferredBy(appearance);
}

// The frame of the label is the appearance's own highlight, so the engine format depends on the
// appearance as well as on the slots of the format.
void fillLabelFormat(const EngineContext& context, RyLinkAppearance& appearance, RyFormat& format) {
  modifyGfFormat(context, format.getOrCreateGfFormat(context.chart, FormatKind::node), format,
                 kAllSlots, {.frame = appearance.getHighlight()});
}

}  // namespace

RyLinkAppearance::RyLinkAppearance() : RyAttributeEx(linkAppearanceKeys()) {}

std::optional<RoutingKind> RyLinkAppearance::getRoutingType() const {
  return routing_.get(revision(), [this] {
    // A text for which the mapper has no value gives nullopt, not some default routing.
    const std::optional<int> value = RyDefineMapper::getValue(getString(kRoutingType));
    return value ? std::optional(static_cast<RoutingKind>(*value)) : std::nullopt;
  });
}

bool RyLinkAppearance::setPortSymbol(Slot slot, int symbol) {
  // The slot keeps its old symbol when the number is refused: 222 is stored, 223 is not.
  if (symbol > kLastPortSymbol) return false;
  setInt(slot, symbol);
  return true;
}

bool RyLinkAppearance::usesPortLayers() const {
  return !getString(kPrePortLayerName).empty() || !getString(kSucPortLayerName).empty();
}

void RyLinkAppearance::setDefaults(int subType) {
  RyAttributeEx::setDefaults(subType);
  // The highlight has slots of its own. They are set after the base call, so nothing done there
  // can replace these values.
  highlight_.setString(RyHighlight::kBackgroundColor, u"RGB(255,255,255)");
  highlight_.setString(RyHighlight::kFillPattern, u"YC_NO_PATTERN");
  highlight_.setString(RyHighlight::kLineType, u"YC_SOLID");
  highlight_.setString(RyHighlight::kLineColor, u"RGB(0,0,0)");
  highlight_.setString(RyHighlight::kLineThickness, u"1");
  highlight_.setString(RyHighlight::kSeparationLineColor, u"RGB(0,0,0)");
  highlight_.setString(RyHighlight::kFrameShape, u"YC_NONE");
}

std::vector<OwnedPart> RyLinkAppearance::parts(TextView section) {
  // Only the base name is exchanged and the rest of the section name stays, so a name ending in
  // Link_Appearance3 becomes one ending in LINK_HIGHLIGHT3. The part points to a member and must
  // not outlive the appearance.
  return {{.attribute = &highlight_,
           .section = replaceAll(section, kLinkAppearanceSections, u"LINK_HIGHLIGHT")}};
}

void RyLinkAppearance::afterReading() { setVisible(isVisible()); }  // as "YES" or "NO"

RyLinkAppearanceHandler::RyLinkAppearanceHandler(RyGlobalDataHolder& holder)
    : ElementHandler({.type = ElementType::linkAppearance,
                      .baseName = kLinkAppearanceSections,
                      .registers = true},
                     &holder) {}

// A vector of unique pointers cannot be copied, so this default relies on Transient having a copy
// constructor of its own.
RyLinkAppearanceHandler::RyLinkAppearanceHandler(const RyLinkAppearanceHandler&) = default;
RyLinkAppearanceHandler::~RyLinkAppearanceHandler() = default;

void RyLinkAppearanceHandler::elementLeaves(RyAttribute& appearance) {
  RyHighlight& look = *static_cast<RyLinkAppearance&>(appearance).getHighlight();
  // The engine highlight moves out of the appearance, which would otherwise destroy it along with
  // its own highlight. An appearance that was never prepared has none to keep.
  if (look.getGfHighlight()) formerLooks_.push_back(look.engine().takeMain());
}

bool RyLinkAppearanceHandler::addAppearance(std::unique_ptr<RyLinkAppearance> appearance) {
  // The check must come before the move below, which leaves the pointer empty. A refused
  // appearance is destroyed on return, because this method has already taken ownership of it.
  if (getElementList().isNameInUse(appearance->getName())) {
    KlBAMessenger::showError(formatText(kNameNotUniqueMessage, {appearance->getName()}));
    return false;
  }
  add(std::move(appearance));
  return true;
}

bool RyLinkAppearanceHandler::removeAppearance(TextView name) {
  RyLinkAppearance* appearance = find(name);
  if (appearance) deleteElement(*appearance);
  return appearance != nullptr;
}

bool RyLinkAppearanceHandler::usesPortLayers() const {
  return std::any_of(begin(), end(), [](const Appearance& one) { return one.usesPortLayers(); });
}

GfHighlight& RyLinkAppearanceHandler::prepareGfObjects(const EngineContext& context,
                                                       RyLinkAppearance& appearance) {
  // An existing highlight is returned as it stands, even if settings have changed since it was
  // filled; updateGfObjects brings it up to date.
  if (!appearance.getGfHighlight()) updateGfObjects(context, appearance);
  return *appearance.getGfHighlight();
}

void RyLinkAppearanceHandler::updateGfObjects(const EngineContext& context,
                                              RyLinkAppearance& appearance) {
  RyHighlight& look = *appearance.getHighlight();
  modifyGfHighlight(context.client, look.getOrCreateGfHighlight(context.chart), look);
  if (RyFormat* format = labelFormatOf(context, appearance)) {
    fillLabelFormat(context, appearance, *format);
  }
}

void RyLinkAppearanceHandler::updateAllGfObjects(const EngineContext& context) {
  for (RyLinkAppearance& appearance : *this) updateGfObjects(context, appearance);
}

GfFormat* RyLinkAppearanceHandler::getGfFormat(const EngineContext& context,
                                               RyLinkAppearance& appearance) {
  RyFormat* format = labelFormatOf(context, appearance);
  // Filled here only while the format has no engine object. Later changes to the appearance reach
  // it through updateGfObjects.
  if (format && !format->getGfFormat()) fillLabelFormat(context, appearance, *format);
  return format ? format->getGfFormat() : nullptr;
}

void RyLinkAppearanceHandler::applyToChart(RyBarChart& chart) { chart.links().updateAllLinks(); }

// Older configurations have one routing for the whole chart. The first appearance takes it over.
void RyLinkAppearanceHandler::beforeReadElements(KlBAIniFile& ini) {
  // The loop below writes entries, so it is confined to configurations that are held in memory.
  if (!ini.isInMemory()) return;
  // Sections are numbered from 0, and the first missing number ends the search. The read and write
  // calls name no section, so they rely on existsSection having selected it.
  for (int index = 0; ini.existsSection(getElementSectionName(index)); ++index) {
    const Text stored = ini.readString(kRoutingKey);
    // An empty text and the single character U+FFFF both count as a missing entry. Whatever else
    // is stored stays untouched.
    if (!stored.empty() && stored != u"\uFFFF") continue;
    RoutingKind routing = RoutingKind::corridor;
    if (index == 0) {
      // Corridor is the lower bound: the chart's routing wins only if its value in RoutingKind is
      // greater. Sections after the first get corridor regardless of the chart.
      routing = std::max(routing,
                         getGlobalDataHolder()->getGraphicAttributesData().getBARLinkRoutingType());
    }
    // Stored by name, which is the form that getRoutingType translates back.
    ini.writeString(kRoutingKey, nameOfRouting(routing));
  }
}

}  // namespace app
