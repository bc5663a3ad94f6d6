/*
 * Walks through the parts of a chart that can name pictures and compares what it finds with what
 * was noted before. A VisitorPictures must be made ahead of the visitor's change, since its
 * constructor takes down names, fields and roles, and judge() afterwards holds the chart against
 * them. Both use the same walk, judgeNames(), with different judges: the first notes each name and
 * keeps it, the second takes out names that are neither noted nor open to visitors. The
 * mayVisitorEnter() functions judge texts of records instead, by the fields that the chart takes
 * picture names from.
 */
#include "app/appearance/visitor_pictures.h"

#include <algorithm>
#include <functional>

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
#include "app/data/data_table_handler.h"
#include "app/data/record.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/settings/border/text_plot_data.h"
#include "app/settings/global_data.h"
#include "app/settings/parameters.h"

namespace app {
namespace {

using Visit = std::function<void(RyAttribute&)>;
// Answers whether the name may stay. Otherwise it is taken out.
using Judge = std::function<bool(const Text&)>;

// Declared ahead because the two overloads call each other: an element passes on to the lists it
// owns, and a list to its elements.
void visit(RyHandler& list, const Visit& each);

// Goes depth first, with the element before its parts. The parts are fetched after the call, so
// they are those that the element has once the visitor is done with it.
void visit(RyAttribute& element, const Visit& each) {
  each(element);
  for (const OwnedPart& part : element.ownedParts()) {
    if (part.attribute) visit(*part.attribute, each);
    if (part.list) visit(*part.list, each);
  }
}

// The cast isn't checked at run time: whatever sits in a list that is reached from here must be a
// RyAttribute.
void visit(RyHandler& list, const Visit& each) {
  for (const auto& element : list.getElementList()) {
    visit(static_cast<RyAttribute&>(*element), each);
  }
}

// All elements that can show pictures.
void visitElements(RyBarChart& chart, const Visit& each) {
  RyMultiProject& project = chart.getProject();
  for (const ElementType type : {ElementType::nodeFormat, ElementType::boxFormat,
                                 ElementType::lineFormat, ElementType::linkFormat}) {
    // A project may have no handler for one of these types; that type is then passed over.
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

// Items of formats and entries of maps that are numbers are kept without asking the judge.
bool isNumber(const Text& text) { return KlBATool::isNumericString(text, false); }

// Foreign items are emptied, not erased, so that the others keep their index. If only x.bmp is
// refused, {a.bmp, 12, x.bmp} becomes {a.bmp, 12, (empty)}.
void judgeItems(RyAttribute& element, Slot slot, const Judge& mayStay) {
  std::vector<Text> items = element.getItems(slot);
  // The judge can be asked twice about one item, here and again in the loop below, so it must give
  // the same answer both times.
  const auto isForeign = [&](const Text& item) {
    return !item.empty() && !isNumber(item) && !mayStay(item);
  };
  // While nothing is foreign this asks about each item in turn, which is how the constructor gets
  // to note them all. Lists that stay as they are aren't written back.
  if (std::ranges::none_of(items, isForeign)) return;
  for (Text& item : items) {
    if (isForeign(item)) item.clear();
  }
  element.setItems(slot, items);
}

void judgeEntries(RyMapStringToString& map, const Judge& mayStay) {
  for (int index = 0; const RyMapStringToString::MapEntry* const entry = map.getMapEntry(index);
       ++index) {
    // The judge gets the name without its file prefix, and this shorter form is also what names_
    // holds for maps.
    const Text name(withoutFilePrefix(entry->value));
    if (name.empty() || isNumber(name) || mayStay(name)) continue;
    // Key and legend are handed back as they were; only the value becomes empty.
    map.setMapEntry(index, {entry->key, {}, entry->legend});
  }
}

// The fields of the box's format tell which of its texts are pictures: only those of type symbol
// are judged. Without a format the loop doesn't begin.
void judgeTexts(const RyObjectContainerHandler& boxes, RyObjectContainer& box,
                const Judge& mayStay) {
  const RyFormat* const format = boxes.getRyFormatForRyObjectContainer(box);
  for (int field = 0; format && field < format->getNoOfFields(); ++field) {
    if (format->getFieldType(field) != FormatFieldType::symbol) continue;
    const Text name = getFieldNameByIndex(field);
    const Text picture = box.texts().getText(name);
    if (!picture.empty() && !mayStay(picture)) box.texts().setText(name, {});
  }
}

// Maps of these kinds are judged by their kind alone, others only if mapsOfPictures() lists them.
bool isPictureMap(const RyMapStringToString& map) {
  const MapKind kind = map.getKind();
  return kind == MapKind::graphicsFile || kind == MapKind::layerSymbol || kind == MapKind::symbol;
}

// The maps that something takes its pictures from, of whatever kind they are.
std::set<Text> mapsOfPictures(RyBarChart& chart) {
  std::set<Text> maps;
  visitElements(chart, [&](RyAttribute& element) {
    for (const DataBinding& binding : element.getDataBindings()) {
      // This is the kind that the binding asks for, which may differ from the kind that the map
      // itself states.
      if (binding.kind != MapKind::graphicsFile) continue;
      maps.insert(element.getRefElementName(ElementType::map, binding.map));
    }
  });
  return maps;
}

void judgeNames(RyBarChart& chart, const Judge& mayStay) {
  RyMultiProject& project = chart.getProject();
  // Collected in a walk of its own, so that a map is judged with all bindings known, wherever the
  // elements that use it stand.
  const std::set<Text> maps = mapsOfPictures(chart);
  visitElements(chart, [&](RyAttribute& element) {
    if (auto* const layer = dynamic_cast<RyLayerBase*>(&element)) {
      const Text name = layer->getImportFilename();
      if (!name.empty() && !mayStay(name)) layer->setImportFilename({});
    } else if (dynamic_cast<RyFormat*>(&element)) {
      judgeItems(element, RyFormat::kNewBitmapFilenames, mayStay);
      // markNewSources() reads these items as numbers of fields. Numbers pass judgeItems(), so
      // only an item that isn't a number is judged as a name here.
      judgeItems(element, RyFormat::kBitmapFilenameFields, mayStay);
    } else if (auto* const map = dynamic_cast<RyMapStringToString*>(&element)) {
      if (isPictureMap(*map) || maps.contains(map->getName())) judgeEntries(*map, mayStay);
    } else if (auto* const box = dynamic_cast<RyObjectContainer*>(&element)) {
      judgeTexts(project.getObjectContainerHandler(), *box, mayStay);
    }
  });
  // visitElements() doesn't go through the text plot data, so its boxes get a loop of their own.
  for (int index = 0; index < RyTextPlotData::kBoxes; ++index) {
    RyTextPlotEditData& box = *project.getTextPlotData().getTextPlotEditData(index);
    const Text name = box.getGraphicsFile();
    if (!name.empty() && !mayStay(name)) box.setGraphicsFile({});
  }
}

// Splits the entry into table and field id, and looks for the column where that field stands now.
// If the table or the field is missing, the entry is returned with kNoField as its column.
PictureField describeField(const RyMultiProject& project, int entry) {
  const RyDataTable* const table =
      project.getDataTableHandler().getDataTableByYcDCIndex(tableOfEntry(entry));
  for (int column = 0; table && column < table->getDataTableFieldCount(); ++column) {
    const RyDataTableField& field = *table->getDataTableField(column);
    if (field.getId() == fieldOfEntry(entry)) return {entry, column, field.getRelationship()};
  }
  return {entry, kNoField, {}};
}

// Where the application's records name pictures themselves.
std::set<PictureField> fieldsOfPictures(RyBarChart& chart) {
  // A copy of what the holder has kept, to which the present bindings are added. A field noted
  // there remains a source even when the binding that named it is gone.
  std::set<PictureField> fields = chart.getGlobalDataHolder().pictureFields();
  visitElements(chart, [&](RyAttribute& element) {
    for (const DataBinding& binding : element.getDataBindings()) {
      if (binding.source != DataBinding::Source::mappedFieldOrItsText) continue;
      fields.insert(describeField(chart.getProject(), binding.dataField));
    }
  });
  return fields;
}

// Roles of fields that the chart fills with texts from elsewhere, such as the names of calendars.
bool isFilledByChart(PseudoField role) {
  // takeBackRoles() leaves all other roles alone.
  return role == PseudoField::calendar || role == PseudoField::wbsParent || isRoleOfLinks(role);
}

// The index is the number of the role, so that the arrays from before and after a change can be
// compared place by place.
std::array<int, kPseudoFields> rolesOfFields(RyBarChart& chart) {
  std::array<int, kPseudoFields> entries;
  for (int role = 0; role < kPseudoFields; ++role) {
    entries[role] = chart.getParameterData().getEncryptedYcDCEntry(PseudoField{role});
  }
  return entries;
}

}  // namespace

// The text is tested first, since the search for fields walks through the whole chart. The field
// is given by its id and must exist in the record's table, because the result of the lookup is
// used at once.
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record, int field, TextView text) {
  RyGlobalDataHolder& holder = chart.getGlobalDataHolder();
  if (holder.isOpenInRecords(text) || holder.isNoPictureName(text)) return true;
  const int entry = record.getDataTable().getDataTableFieldByID(field)->getEncryptedYcDCEntry();
  return std::ranges::none_of(fieldsOfPictures(chart),
                              [&](const PictureField& each) { return each.entry == entry; });
}

// Turns each column into the id that the other overload expects. The first text that is refused
// ends the loop.
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record) {
  for (int index = 0; index < record.getDataTable().getDataTableFieldCount(); ++index) {
    const int field = record.getDataTable().getDataTableField(index)->getId();
    if (!mayVisitorEnter(chart, record, field, record.getText(field))) return false;
  }
  return true;
}

VisitorPictures::VisitorPictures(RyBarChart& chart)
    : fields_(fieldsOfPictures(chart)), roles_(rolesOfFields(chart)) {
  // Stores the present sources in the holder, so that later calls of fieldsOfPictures() begin with
  // them.
  chart.getGlobalDataHolder().pictureFields() = fields_;
  // The comma drops the result of insert() and answers true, so that this walk takes nothing out.
  judgeNames(chart, [this](const Text& name) { return names_.insert(name), true; });
}

// The three steps are run one by one, not joined by ||, which would skip the later ones after a
// first true. Names go first: an item that isn't a number and is refused is already empty when
// markNewSources() reads the fields. A refusal outweighs a restriction in the result.
VisitorPictures::Change VisitorPictures::judge(RyBarChart& chart) const {
  const bool isRefused = removeForeignNames(chart);
  const bool hasNewSources = markNewSources(chart);
  const bool hasNewRoles = takeBackRoles(chart);
  return isRefused                      ? Change::refused
         : hasNewSources || hasNewRoles ? Change::restricted
                                        : Change::allowed;
}

bool VisitorPictures::removeForeignNames(RyBarChart& chart) const {
  RyGlobalDataHolder& holder = chart.getGlobalDataHolder();
  bool hasForeign = false;
  judgeNames(chart, [&](const Text& name) {
    const bool mayStay = names_.contains(name) || holder.isOpenToVisitors(name);
    hasForeign |= !mayStay;
    return mayStay;
  });
  return hasForeign;
}

// Turns a copy of each format's list of fields into marks at the same index. With fields {7, 9},
// of which only 7 was a source before, the marks are {(empty), YES}.
bool VisitorPictures::markNewSources(RyBarChart& chart) const {
  bool hasNew = false;
  visitElements(chart, [&](RyAttribute& element) {
    if (!dynamic_cast<RyFormat*>(&element)) return;
    std::vector<Text> marks = element.getItems(RyFormat::kBitmapFilenameFields);
    for (Text& item : marks) {
      const int entry = item.empty() ? kNoField : toInt(item);
      const bool isNew = entry >= 0 && !fields_.contains(describeField(chart.getProject(), entry));
      item = isNew ? u"YES" : u"";
    }
    // Marks that are all empty become an empty list, so that a format without new sources compares
    // equal to one that has no marks.
    if (std::ranges::all_of(marks, &Text::empty)) marks.clear();
    if (marks == element.getItems(RyFormat::kBitmapFieldsOfVisitors)) return;
    element.setItems(RyFormat::kBitmapFieldsOfVisitors, marks);
    hasNew = true;
  });
  return hasNew;
}

// Acts on a role only if its field has changed, the chart fills that role, and the field was a
// source of pictures before. If the calendar role moves to field 7 and 7 is in fields_, the role
// is taken from it.
bool VisitorPictures::takeBackRoles(RyBarChart& chart) const {
  bool hasNew = false;
  const std::array<int, kPseudoFields> roles = rolesOfFields(chart);
  for (int role = 0; role < kPseudoFields; ++role) {
    const auto isFilled = [&](const PictureField& each) { return each.entry == roles[role]; };
    if (roles[role] == roles_[role] || !isFilledByChart(PseudoField{role}) ||
        std::ranges::none_of(fields_, isFilled)) {
      continue;
    }
    // The role is left without a field; it doesn't return to the one noted in roles_.
    chart.getParameterData().setEncryptedYcDCEntry(PseudoField{role}, kNoField);
    hasNew = true;
  }
  return hasNew;
}

}  // namespace app
