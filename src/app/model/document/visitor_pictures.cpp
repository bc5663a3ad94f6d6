/*
 * Walks the elements of a chart that can show pictures and puts the picture names found there
 * before a judge, which lets a name stay or has it cleared. The walk serves twice: the constructor
 * of VisitorPictures uses it with a judge that accepts everything and notes the names, and
 * removeForeign repeats it after the change and clears what is neither noted nor open to visitors.
 * Data fields whose texts are names are handled apart, by comparing the fields bound before with
 * those bound now. So the object has to exist before the settings change.
 */
#include "app/model/document/visitor_pictures.h"

#include <algorithm>

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/boxes/object_container.h"
#include "app/appearance/formats/format.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/formats/layout_string.h"
#include "app/appearance/layers/layer.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/links/link_appearance.h"
#include "app/appearance/maps/map_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/texts/number_text.h"
#include "app/data/data_table.h"
#include "app/data/field_reference.h"
#include "app/data/record.h"
#include "app/grouping/rows/logic_node.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/nodes/node_collections.h"
#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/global_data.h"

namespace app {
namespace {

using Visit = std::function<void(RyAttribute&)>;
// Answers whether the name may stay. Otherwise it is taken out.
using Judge = std::function<bool(const Text&)>;

void visit(RyHandler& list, const Visit& each);

// The element itself comes first, then its parts in depth. A part may hold an attribute, a list or
// both, so neither test excludes the other.
void visit(RyAttribute& element, const Visit& each) {
  each(element);
  for (const OwnedPart& part : element.ownedParts()) {
    if (part.attribute) visit(*part.attribute, each);
    if (part.list) visit(*part.list, each);
  }
}

void visit(RyHandler& list, const Visit& each) {
  for (const auto& element : list.getElementList()) {
    // The cast is unchecked, so the lists reached from here must hold nothing but RyAttribute
    // elements.
    visit(static_cast<RyAttribute&>(*element), each);
  }
}

// All elements that can show pictures.
void visitElements(RyBarChart& chart, const Visit& each) {
  RyMultiProject& project = chart.getProject();
  for (const ElementType type : {ElementType::nodeFormat, ElementType::boxFormat,
                                 ElementType::lineFormat, ElementType::linkFormat}) {
    if (RyHandler* const formats = project.getFormatsHighlights().getHandler(type)) {
      visit(*formats, each);
    }
  }
  visit(chart.getLayerHandler(), each);
  visit(chart.getTableHandler(), each);
  visit(chart.getLinkAppearanceHandler(), each);
  visit(project.getObjectContainerHandler(), each);
  visit(project.getMapHandler(), each);
}

bool isNumber(const Text& text) { return KlBATool::isNumericString(text, false); }

// Foreign items are emptied in place, not erased, so that the others keep their positions. When
// only "a.png" may stay, the items "a.png", "7", "b.png" become "a.png", "7" and an empty text.
// Empty items and numbers pass without being judged. The judge can be asked twice about the same
// item, so its answer must not change between the two passes.
void judgeItems(RyAttribute& element, Slot slot, const Judge& mayStay) {
  std::vector<Text> items = element.getItems(slot);
  const auto isForeign = [&](const Text& item) {
    return !item.empty() && !isNumber(item) && !mayStay(item);
  };
  // Without a foreign item nothing is written back, so merely noting names leaves the element
  // untouched.
  if (std::ranges::none_of(items, isForeign)) return;
  for (Text& item : items) {
    if (isForeign(item)) item.clear();
  }
  element.setItems(slot, items);
}

// The prefix is taken off before judging, so names from maps are noted and compared without it. A
// refused entry loses its value but keeps its key, its legend and its place, which lets the index
// run on undisturbed.
void judgeEntries(RyMapStringToString& map, const Judge& mayStay) {
  for (int index = 0; const RyMapStringToString::MapEntry* const entry = map.getMapEntry(index);
       ++index) {
    const Text name(withoutFilePrefix(entry->value));
    if (name.empty() || isNumber(name) || mayStay(name)) continue;
    map.setMapEntry(index, {entry->key, {}, entry->legend});
  }
}

void judgeTexts(const RyObjectContainerHandler& boxes, RyObjectContainer& box,
                const Judge& mayStay) {
  // A box without a format has no fields to go through, so the loop doesn't start.
  const RyFormat* const format = boxes.getRyFormatForRyObjectContainer(box);
  for (int field = 0; format && field < format->getNoOfFields(); ++field) {
    if (format->getFieldType(field) != FormatFieldType::symbol) continue;
    const Text name = getFieldNameByIndex(field);
    const Text picture = box.texts().getText(name);
    if (!picture.empty() && !mayStay(picture)) box.texts().setText(name, {});
  }
}

bool isPictureMap(const RyMapStringToString& map) {
  const MapKind kind = map.getKind();
  return kind == MapKind::graphicsFile || kind == MapKind::layerSymbol || kind == MapKind::symbol;
}

// The maps that something takes its pictures from, of whatever kind they are.
std::set<Text> mapsOfPictures(RyBarChart& chart) {
  std::set<Text> maps;
  visitElements(chart, [&](RyAttribute& element) {
    for (const DataBinding& binding : element.getDataBindings()) {
      if (binding.kind != MapKind::graphicsFile) continue;
      maps.insert(element.getRefElementName(ElementType::map, binding.map));
    }
  });
  return maps;
}

void judgeNames(RyBarChart& chart, const Judge& mayStay) {
  RyMultiProject& project = chart.getProject();
  // The set is complete before the walk below clears anything, so what is cleared cannot change
  // which maps are judged.
  const std::set<Text> maps = mapsOfPictures(chart);
  visitElements(chart, [&](RyAttribute& element) {
    if (auto* const layer = dynamic_cast<RyLayerBase*>(&element)) {
      const Text name = layer->getImportFilename();
      if (!name.empty() && !mayStay(name)) layer->setImportFilename({});
    } else if (dynamic_cast<RyFormat*>(&element)) {
      judgeItems(element, RyFormat::kNewBitmapFilenames, mayStay);
      judgeItems(element, RyFormat::kBitmapFilenameFields, mayStay);
    } else if (auto* const map = dynamic_cast<RyMapStringToString*>(&element)) {
      // The kind of a map alone isn't enough: a map of another kind counts as well when a binding
      // takes its pictures from it.
      if (isPictureMap(*map) || maps.contains(map->getName())) judgeEntries(*map, mayStay);
    } else if (auto* const box = dynamic_cast<RyObjectContainer*>(&element)) {
      judgeTexts(project.getObjectContainerHandler(), *box, mayStay);
    }
  });
  // The boxes of the text plot are not among the elements that visitElements reaches, so they are
  // judged here.
  for (int index = 0; index < RyTextPlotData::kBoxes; ++index) {
    RyTextPlotEditData& box = *project.getTextPlotData().getTextPlotEditData(index);
    const Text name = box.getGraphicsFile();
    if (!name.empty() && !mayStay(name)) box.setGraphicsFile({});
  }
}

bool takesNamesFromField(const DataBinding& binding) {
  return binding.source == DataBinding::Source::mappedFieldOrItsText;
}

// The fields whose texts are names of pictures themselves.
std::set<int> fieldsOfPictures(RyBarChart& chart) {
  std::set<int> fields;
  visitElements(chart, [&](RyAttribute& element) {
    for (const DataBinding& binding : element.getDataBindings()) {
      if (takesNamesFromField(binding)) fields.insert(binding.dataField);
    }
  });
  return fields;
}

// Both kinds of slash count: "red.png" is plain, "icons/red.png" and "icons\red.png" are not.
bool isPlainName(TextView name) { return name.find_first_of(u"/\\") == TextView::npos; }

bool mayNamePictureInField(const RyGlobalDataHolder& holder, TextView text) {
  return isPlainName(text) || holder.isOpenToVisitors(text);
}

// Stops at the first node with a text that may not be named. An entry that yields no text does not
// count, and an empty text passes as a plain name.
bool hasForeignNames(RyBarChart& chart, int field) {
  return std::ranges::any_of(chart.nodes().getAllNodes(), [&](const RyLogicNode* node) {
    const std::optional<Text> text = node->readEntry(field);
    return text && !mayNamePictureInField(chart.getGlobalDataHolder(), *text);
  });
}

void forgetField(RyBarChart& chart, int field) {
  visitElements(chart, [&](RyAttribute& element) {
    // The loop runs over a copy, because replaceInt changes the element whose bindings are being
    // read.
    for (const DataBinding& binding : std::vector(element.getDataBindings())) {
      if (!takesNamesFromField(binding) || binding.dataField != field) continue;
      element.replaceInt(RyFormat::kBitmapFilenameFields, kNoField, binding.property.field);
    }
  });
}

}  // namespace

// The text is tested first, since finding the fields of pictures takes a walk through the chart.
// The field comes as an ID, but bindings know fields by their entry, so it is translated before
// the lookup.
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record, int field, TextView text) {
  if (mayNamePictureInField(chart.getGlobalDataHolder(), text)) return true;
  const int entry = record.getDataTable().getDataTableFieldByID(field)->getEncryptedYcDCEntry();
  return !fieldsOfPictures(chart).contains(entry);
}

bool mayVisitorEnter(RyBarChart& chart, const RyNode& record) {
  for (int index = 0; index < record.getDataTable().getDataTableFieldCount(); ++index) {
    const int field = record.getDataTable().getDataTableField(index)->getId();
    if (!mayVisitorEnter(chart, record, field, record.getText(field))) return false;
  }
  return true;
}

VisitorPictures::VisitorPictures(RyBarChart& chart) : fields_(fieldsOfPictures(chart)) {
  // The judge answers true for whatever it is asked, so this pass only collects. As removeForeign
  // uses the same pass, names are compared in the form in which they were noted.
  judgeNames(chart, [this](const Text& name) { return names_.insert(name), true; });
}

bool VisitorPictures::removeForeign(RyBarChart& chart) const {
  const RyGlobalDataHolder& holder = chart.getGlobalDataHolder();
  bool hasForeign = false;
  judgeNames(chart, [&](const Text& name) {
    const bool mayStay = names_.contains(name) || holder.isOpenToVisitors(name);
    hasForeign |= !mayStay;
    return mayStay;
  });
  // A field that supplied names before stays bound, whatever its texts are. A newly bound one is
  // let go only when some node has a foreign text in it, so a field with nothing but plain names
  // such as "red.png" stays, too.
  for (const int field : fieldsOfPictures(chart)) {
    if (fields_.contains(field) || !hasForeignNames(chart, field)) continue;
    forgetField(chart, field);
    hasForeign = true;
  }
  return hasForeign;
}

}  // namespace app
