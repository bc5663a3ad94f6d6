/*
 * Finds the engine highlight or format that shows a record whose data decide colours, patterns,
 * fonts or pictures. The bindings of an attribute are evaluated for the record into a list of
 * properties and values, and this list is the key for looking up a copy of the main object. If
 * there is none, the main object is duplicated, the values are laid over it, and the copy is
 * entered under the list. The main object must therefore exist and be filled before records ask.
 * The same evaluation of bindings also yields the legend texts.
 */
#include "app/appearance/maps/data_mapping.h"

#include "app/appearance/formats/format_translation.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/maps/map_handler.h"
#include "app/base/files/download.h"
#include "app/base/messenger.h"
#include "app/base/texts/comma_list.h"
#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/grouping/group.h"
#include "app/grouping/levels/level.h"
#include "app/grouping/rows/logic_node.h"
#include "app/settings/global_data.h"
#include "app/settings/symbolic_names.h"
#include "wrapper/appearance.h"
#include "wrapper/project.h"

namespace app {
namespace {

// The field that holds the title of the group which a node heads; kNoField for other objects.
int titleFieldOfGroup(const EngineContext& context, const GfDCUser& record) {
  // Each link of this chain may be missing: the record may be no node, the node may head no group,
  // the group may have no level. All three cases end in kNoField.
  const auto* node = dynamic_cast<const RyLogicNode*>(&record);
  const RyBarGroup* group = node ? node->getHeadedGroup() : nullptr;
  const RyBarGroupLevelInfo* level = group ? group->getInfo() : nullptr;
  if (!level) return kNoField;
  const int field = level->getGroupTitleField(group->isCollapsed());
  // A level without a title field may still have a title text, which is then found in an
  // additional field of the interface. With neither, the negative index goes back and the caller
  // raises it to at least kNoField.
  if (field >= 0 || level->getGroupTitleText().empty()) return field;
  return context.translator.getInterface().getAdditionalFieldIndex(AdditionalField::groupTitle);
}

MappedValue valueOfBinding(const EngineContext& context, RyAttribute& attribute,
                           const DataBinding& binding, const GfDCUser& record,
                           MappedLegend* legend) {
  if (binding.source == DataBinding::Source::groupTitle) {
    // Here the number is the index of a field, not something read from the record. The legend
    // stays as it was.
    return {std::max(titleFieldOfGroup(context, record), kNoField)};
  }
  // A local copy, because the next call may replace the index and the binding itself must keep the
  // configured one.
  int field = binding.dataField;
  fixDataFieldIndex(context.translator, field);
  const RyMapStringToString* map = context.maps.findReferredBy(attribute, binding.map);
  if (binding.kind != MapKind::graphicsFile) {
    return context.maps.mapDataFieldValue(binding.kind, field, map, &record, legend);
  }

  // A format's field shows files, but none of the symbols that have numbers.
  Text file;
  if (map) file = context.maps.mapDataFieldValue(binding.kind, field, map, &record, legend).text;
  // The record's own text steps in only when the map gave no file, and not at all for mappedField.
  if (file.empty() && binding.source != DataBinding::Source::mappedField) {
    file = record.readEntry(field).value_or(Text());
    const bool opensAll = binding.source == DataBinding::Source::mappedFieldOrItsText;
    // With mappedFieldOrItsText any text is accepted as a file; for the other sources the holder
    // decides whether a file named in a record may be opened.
    if (!opensAll && !context.holder.isOpenInRecords(file)) file.clear();
    // A map need not have a picture for each text.
    if (map && context.holder.isNoPictureName(file)) file.clear();
  }
  if (file.empty()) return {};
  // The version becomes part of the value, and so of the key under which objectForRecord looks for
  // copies. It has to be read before the name is moved away.
  const int version = context.holder.getPictureVersion(file);
  return {.number = version, .text = std::move(file)};
}

void showMappedValues(GfHighlight& highlight, std::span<const MappedProperty> values) {
  for (const auto& [property, value] : values) {
    highlight.set(HighlightAttr::Set<int>(property.attribute), value.number);
    // The separator has no value of its own in this list, so it follows the mapped line colour.
    if (property.attribute == HighlightAttr::lineColor) {
      highlight.set(HighlightAttr::separatorColor, value.number);
    }
  }
}

void showMappedValues(const EngineContext& context, GfFormat& format,
                      std::span<const MappedProperty> values) {
  // Lives until the function returns, so all fields are changed under a single suspension.
  const FormatLayoutSuspension suspension(format);
  for (const auto& [property, value] : values) {
    // An empty field name addresses all fields at once.
    const bool ofAll = property.field == EngineProperty::kAllFields;
    auto field = format.field(ofAll ? Text() : getFieldNameByIndex(property.field));
    if (property.attribute == FieldAttr::graphic) {
      // The value holds only a name; the picture is looked up here, when a copy is filled, and not
      // each time a record is evaluated.
      field.set(FieldAttr::graphic, findGraphic(context.holder, context.project, value.text));
    } else if (property.attribute == FieldAttr::fontName) {
      field.set(FieldAttr::fontName, value.text);
    } else {
      field.set(FieldAttr::Set<int>(property.attribute), value.number);
    }
  }
}

// The object for a record; `makeCopy` gets the main object and the values that it has not seen yet.
template <class T>
T* objectForRecord(const EngineContext& context, RyAttribute& attribute, EngineCopies<T>& objects,
                   const GfDCUser* record, const auto& makeCopy) {
  // These tests come first because evaluating the bindings reads the record and searches maps.
  if (!record || !objects.main() || attribute.getDataBindings().empty()) return objects.main();
  const RecordValues values(context, attribute, *record);
  if (values.isEmpty()) return objects.main();
  // If two records both give line colour 5, the second finds the copy made for the first; a record
  // that gives 7 gets another one.
  if (T* known = objects.find(values.all())) return known;
  return &values.addCopy(objects, makeCopy(*objects.main(), values.all()));
}

}  // namespace

RecordValues::RecordValues(const EngineContext& context, RyAttribute& attribute,
                           const GfDCUser& record) {
  for (const DataBinding& binding : attribute.getDataBindings()) {
    MappedValue value = valueOfBinding(context, attribute, binding, record, nullptr);
    if (binding.kind == MapKind::font) {
      addFont(binding.property.field, value.text);
    } else {
      add(binding.property, std::move(value));
    }
  }
}

void RecordValues::add(EngineProperty property, MappedValue value) {
  // Values that are not given are dropped. A record for which no binding yields anything thus
  // stays empty and is shown by the main object.
  if (value.isGiven()) values_.push_back({property, std::move(value)});
}

void RecordValues::addFont(int field, TextView description) {
  const auto item = [description](int index) {
    return KlBATool::getSubStringWithDefault(description, index);
  };
  // The description is a list of name, size and style, in this order. One binding can thus add up
  // to four values.
  add({FieldAttr::fontName, field}, {.text = item(0)});
  add({FieldAttr::fontStyle, field}, {RyDefineMapper::getValue(item(2), MappedValue::kNone)});
  // A size of 12 sets both the font size and the smallest size to 12, which leaves no room for
  // shrinking. Without a positive number, both stay as in the main object.
  if (const int size = toInt(item(1)); size > 0) {
    add({FieldAttr::fontSize, field}, {size});
    add({FieldAttr::smallestFontSize, field}, {size});
  }
}

GfHighlight* getDataDependentGfHighlight(const EngineContext& context, RyHighlight& highlight,
                                         EngineCopies<GfHighlight>& objects,
                                         const GfDCUser* record) {
  return objectForRecord(context, highlight, objects, record, [&](GfHighlight& main, auto values) {
    auto copy = std::make_unique<GfHighlight>(context.chart);
    // Copying the attributes must come before the mapped values, which it would otherwise
    // overwrite.
    context.holder.getGfSystem().copyObjectAttr(main, *copy);
    showMappedValues(*copy, values);
    return copy;
  });
}

GfFormat* modifyGfFormatDataDepending(const EngineContext& context, RyFormat& format,
                                      EngineCopies<GfFormat>& objects, const GfDCUser* record) {
  return objectForRecord(context, format, objects, record, [&](GfFormat& main, auto values) {
    // The copy has to be of the main object's kind from the start, so the kind is read from there
    // and not from the RyFormat.
    std::unique_ptr<GfFormat> copy = makeGfFormat(context.chart, main.get(FormatAttr::kind));
    context.holder.getGfSystem().copyObjectAttr(main, *copy);
    showMappedValues(context, *copy, values);
    return copy;
  });
}

void restoreMappedValues(const EngineContext& context, EngineCopies<GfFormat>& objects) {
  if (!objects.main()) return;
  const int fields = objects.main()->get(FormatAttr::fieldCount);
  objects.forEachKeyAndCopy([&](MappedValues values, GfFormat& copy) {
    // The new layout may have fewer fields: with three, values for field 3 and beyond are left
    // out. The list is a copy, so the key keeps all its values and records still find their
    // object.
    std::erase_if(values, [fields](const MappedProperty& v) { return v.property.field >= fields; });
    showMappedValues(context, copy, values);
  });
}

void appendMappedLegend(const EngineContext& context, RyAttribute& attribute,
                        const GfDCUser& record, MappedLegend& legend) {
  for (const DataBinding& binding : attribute.getDataBindings()) {
    // Each binding fills a legend of its own, since the lookup clears the one it is given.
    MappedLegend one;
    valueOfBinding(context, attribute, binding, record, &one);
    if (!one.text.empty() && std::ranges::find(legend.names, one.text) == legend.names.end()) {
      legend.text += (legend.names.empty() ? Text() : Text(u" ")) + one.text;
      legend.names.push_back(one.text);
    }
    // Added for each binding, even if its text is a repetition or missing, so that places keep the
    // order of the bindings. Three bindings with the texts Late, Late and none give the text
    // "Late" once but three places, the last of them -1.
    legend.places.push_back(one.places.empty() ? -1 : one.places.front());
  }
}

bool fixDataFieldIndex(const RyFormatsHighlights& formats, int& field) {
  if (field < 0 || field >= kFieldsPerTable) return false;
  const RyDataTable* main = formats.getDataTableHandler().getDataTableByYcDCIndex(0);
  // In a table with 20 fields, index 20 is left alone, while 21 is replaced unless a field has
  // that ID.
  if (!main || field <= main->getDataTableFieldCount() || main->getDataTableFieldByID(field))
    return false;
  field = formats.getInterface().getAdditionalFieldIndex(AdditionalField::groupingLevel);
  return true;
}

GfInclGraphic* findGraphic(RyGlobalDataHolder& holder, GfObject& owner, TextView name) {
  // Resources are tried with the name as given, before leading blanks are cut off for the file
  // path.
  if (holder.isImageResource(name)) return holder.getInclGraphic(owner, name);
  name = trimLeft(name);
  if (name.empty()) return nullptr;
  try {
    return holder.getInclGraphic(owner, holder.getAbsoluteFilePath(name));
  } catch (const DownloadError& error) {
    // A failed download is reported and then counts as no picture, so the caller can go on with
    // the remaining fields.
    KlBAMessenger::showError(error);
    return nullptr;
  }
}

}  // namespace app
