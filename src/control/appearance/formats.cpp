#include "control/appearance/formats.h"

#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/maps/map_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/data/data_table_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/chart/dates/node_layers.h"
#include "app/model/chart/nodes/node_changes.h"
#include "app/model/document/project.h"
#include "control/gantt/session.h"

namespace gantt::detail {
namespace {

// How changes are shown

// Whether the engine's formats can take the change as they are, without new copies for the data.
bool isPlainLook(Slot slot) { return slot > RyFormat::kFieldNoOfLinesFieldMaps; }

void showInLayer(RyBarChart& chart, RyLayerBase& layer, Slot slot) {
  const bool isShown = chart.getLayerHandler().modifyGfObject(
      chart.context(), layer, RyLayerBase::kFormatChanged, isPlainLook(slot) ? slot : kAllSlots);
  if (!isShown || slot == RyFormat::kForegroundColor) return;
  isPlainLook(slot) ? chart.changes().allChanged(Shared::labels) : chart.layers().updateLayers();
}

// The fields

bool areFieldsSeparated(FormatBinding& binding) {
  return binding.use() != FormatUse::layer && binding.format().areFieldsSeparated(true);
}

void separateFields(FormatBinding& binding, bool separated) {
  binding.format().setFieldSeparatorsVisible(separated);
}

std::shared_ptr<Binding> copyField(FormatBinding& binding, auto position, int reference) {
  const int index =
      binding.format().insertField({.position = static_cast<FieldPosition>(position),
                                    .reference = reference,
                                    .content = NewField::copyOfReference,
                                    .numbering = Numbering::appended,
                                    .separatorsVisible = areFieldsSeparated(binding)});
  checkRange(index >= 0);
  binding.showChange(RyFormat::kLayoutString);
  noteChanged(binding.control());
  return binding.field(index);
}

void removeField(FormatBinding& binding, int index) {
  checkRange(index, 0, binding.format().getNoOfFields() - 1);
  if (!binding.format().deleteField(index)) refuse<YcLastFieldCannotBeRemovedException>();
  binding.state().fields.removed(index);
  binding.showChange(RyFormat::kLayoutString);
  noteChanged(binding.control());
}

constexpr Slots kOfWholeFormat{
    [](ElementBinding& format, Place) { showFormatChange(format, {kAllSlots}); }};

template <class Kind>
constexpr auto ofWholeFormat(Kind kind) {
  return Property{kind, Unchecked{}, kOfWholeFormat.shown(kAllSlots)};
}

constexpr auto kSeparatedByLines =
    ofWholeFormat(Accessors<FormatBinding, bool>{areFieldsSeparated, separateFields});

// The members of a table's format

// Holds the name of a field, −1, or nothing.
struct TableColumn {
  using Bound = FormatBinding;
  Slot slot;

  int prepare(Bound& binding, int column) const {
    const RyFormat& format = binding.format();
    if (column > format.getNoOfFields()) {
      refuse<YcColumnNoOutOfRangeException>({toText(column), format.getName()});
    }
    return column < -1 ? read(binding) : column;
  }
  int read(Bound& binding) const {
    if (binding.format().getString(slot).empty()) return 0;
    const int field = binding.format().getInt(slot);
    return field < 0 ? -1 : field + 1;
  }
  void write(Bound& binding, int column) const {
    const Text none = column == 0 ? Text() : toText(column);
    binding.format().setString(slot, column > 0 ? getFieldNameByIndex(column - 1) : none);
  }
};

constexpr Accessors<FormatBinding, int> kIndentWidth{
    [](FormatBinding& binding) { return binding.format().getInt(RyFormat::kIndentWidth); },
    [](FormatBinding& binding, int width) {
      binding.format().setInt(RyFormat::kIndentWidth, width);
    }};

// The rows of groups and parents follow that of the list, until they have another colour.
struct RowLineColor : ColorValue {
  void write(Bound& row, Argb color) const {
    const Text former = at.read(row);
    ColorValue::write(row, color);
    RyTable& table = static_cast<RyTable&>(*row.owner());
    const bool isList = &row.object() == table.getStandardListHighlight();
    for (RyHighlight& each : table.highlights()) {
      const bool follows = isList && isBuiltInRow(each) && each.getString(at.slot) == former &&
                           &each != table.getStandardCaptionHighlight();
      if (!follows && &each != &row.object()) continue;
      each.setString(at.slot, at.read(row));
      each.setString(RyHighlight::kSeparationLineColor, at.read(row));
    }
  }
};

// Without a filter it is a row for all nodes.
struct RowFilter : Reference {
  std::string prepare(Bound& row, const std::string& name) const {
    const std::string filter = Reference::prepare(row, name);
    const bool isNew = !name.empty() && filter != read(row);
    if (isNew && isBuiltInRow(row.object())) refuse<YcInvalidFilterTypeException>();
    return filter;
  }
  void write(Bound& row, const std::string& name) const {
    if (!isBuiltInRow(row.object())) at.write(row, name.empty() ? Text(kAlways) : fromUtf8(name));
  }
};

// The lists

class FormatList : public ElementList {
 public:
  FormatList(ActXBaseControl& control, FormatUse use, RyHandler& handler,
             RyAttribute* table = nullptr)
      : ElementList(control, handler, table), use_(use) {}

 private:
  Binder binder() const override {
    return [use = use_, handler = Watched(&object()), table = Watched(owner())](
               ActXBaseControl& control, RyAttribute& element) {
      return std::make_shared<FormatBinding>(control, use, element, handler.get(), table.get());
    };
  }

  void elementAdded(RyAttribute& element, Origin origin) override {
    if (origin == Origin::specification) dropUnknownReferences(static_cast<RyFormat&>(element));
  }

  // It comes from another control, with other tables and maps.
  void dropUnknownReferences(RyFormat& format) const {
    constexpr Mapping kChecked[] = {
        {RyFormat::kBitmapFilenameFields, RyFormat::kMapNames, MapKind::graphicsFile},
        {RyFormat::kFieldColorFields, RyFormat::kFieldColorFieldMaps, MapKind::color},
        {RyFormat::kForegroundColorFields, RyFormat::kForegroundColorFieldMaps, MapKind::color}};
    for (int field = 0; field < format.getNoOfFields(); ++field) {
      for (const auto& [fields, maps, kind] : kChecked) {
        const int dataField = format.getInt(fields, field);
        if (!project().getDataTableHandler().checkEncryptedYcDCEntry(dataField)) {
          format.replaceInt(fields, kNoField, field);
        }
        const auto* const map = project().getMapHandler().find(format.getString(maps, field));
        if (!map || map->getKind() != kind) format.replaceString(maps, {}, field);
      }
    }
  }

  FormatUse use_;
};

}  // namespace

FormatBinding::FormatBinding(ActXBaseControl& control, FormatUse use, RyAttribute& element,
                             RyHandler* handler, RyAttribute* owner)
    : ElementBinding(control, element, handler, owner), use_(use) {}

RyFormat& FormatBinding::format() const {
  if (auto* const itself = dynamic_cast<RyFormat*>(&object())) return *itself;
  RyFormat* const named = static_cast<RyTable*>(owner())->getFormatOf(&as<RyHighlight>());
  if (!named) refuse<YcOutOfScopeException>();
  return *named;
}

FormatState& FormatBinding::state() const {
  return *control().sharedStates().of<FormatState>(format());
}

void FormatBinding::showChange(Slot slot) const {
  switch (use_) {
    case FormatUse::layer:
      return showInLayer(chart(), static_cast<RyLayerBase&>(*owner()), slot);
    case FormatUse::table:
      return chart().getTableHandler().updateTable(static_cast<RyTable&>(*owner()));
    case FormatUse::box:
      return project().getObjectContainerHandler().updateBoxesOfFormat(format(), chart());
    case FormatUse::line:
      return handler()->applyToChart(chart());
  }
}

std::shared_ptr<Binding> FormatBinding::field(int index) const {
  checkRange(index, 0, format().getNoOfFields() - 1);
  return std::make_shared<FieldBinding>(*this, index);
}

std::shared_ptr<Walk> FormatBinding::beginWalk() const {
  std::vector<std::shared_ptr<Binding>> fields;
  for (int index = 0; index < format().getNoOfFields(); ++index) fields.push_back(field(index));
  return walkOver(control(), std::move(fields));
}

FieldBinding::FieldBinding(const FormatBinding& format, int index)
    : FormatBinding(format.control(), format.use(), format.format(), format.handler(),
                    format.owner()),
      position_(format.state().fields.at(index)) {}

const void* FieldBinding::identity() const {
  return item() == PartPositions::kRemoved ? nullptr : FormatBinding::identity();
}

void showFormatChange(ElementBinding& format, Place changed) {
  static_cast<FormatBinding&>(format).showChange(changed.slot);
}

YcLayerFormat formatOfLayer(ElementBinding& layer) {
  return handleFor<YcLayerFormat>(std::make_shared<FormatBinding>(
      layer.control(), FormatUse::layer, layer.as<RyLayerBase>().getRyFormat(), nullptr,
      &layer.object()));
}

YcTableFormatCollection tableFormatsOf(ElementBinding& table) {
  return handleFor<YcTableFormatCollection>(std::make_shared<FormatList>(
      table.control(), FormatUse::table, table.as<RyTable>().highlights(), &table.object()));
}

YcTableFormat tableFormatOf(ElementBinding& table, RyHighlight& row) {
  return handleFor<YcTableFormat>(std::make_shared<FormatBinding>(
      table.control(), FormatUse::table, row, &table.as<RyTable>().highlights(), &table.object()));
}

YcBoxFormat boxFormatHandle(ActXBaseControl& control, RyFormat& format) {
  RyHandler& formats = control.project().getFormatsHighlights().boxFormats();
  return handleFor<YcBoxFormat>(
      std::make_shared<FormatBinding>(control, FormatUse::box, format, &formats, nullptr));
}

}  // namespace gantt::detail

namespace gantt {

using namespace detail;

#define GANTT_FORMAT_FIELDS(Format, Field)                                                         \
  int Format::FormatFieldCount() const {                                                           \
    return readElement(*this, 0, [](FormatBinding& it) { return it.format().getNoOfFields(); });   \
  }                                                                                                \
  Field Format::FormatField(int index) const {                                                     \
    return handleFor<Field>(                                                                       \
        call(*this, [&](FormatBinding& format) { return format.field(index); }));                  \
  }                                                                                                \
  Iterator<Field> Format::begin() const {                                                          \
    return Iterator<Field>(call(*this, [](FormatBinding& format) { return format.beginWalk(); })); \
  }                                                                                                \
  Iterator<Field> Format::end() const { return {}; }

#define GANTT_FORMAT_EDITING(Format, Field, Position)                                            \
  Field Format::CopyFormatField(Position position, int index) const {                            \
    return handleFor<Field>(                                                                     \
        call(*this, [&](FormatBinding& format) { return copyField(format, position, index); })); \
  }                                                                                              \
  void Format::RemoveFormatField(int index) const {                                              \
    call(*this, [&](FormatBinding& format) { removeField(format, index); });                     \
  }

// A format that stands in a list of the document, and that list.
#define GANTT_NAMED_FORMAT(Class, Field, Collection)             \
  GANTT_NAME(Class)                                              \
  GANTT_SPECIFICATION(Class)                                     \
  GANTT_FORMAT_FIELDS(Class, Field)                              \
  GANTT_FORMAT_EDITING(Class, Field, YcFormatFieldInnerPosition) \
  GANTT_ELEMENTS(Collection, Class, Format)                      \
  GANTT_ADD_AND_COPY(Collection, Class)                          \
  GANTT_ADD_BY_SPECIFICATION(Collection, Class)                  \
  GANTT_REMOVE(Collection)                                       \
  GANTT_ADMIN(Collection)

GANTT_FORMAT_FIELDS(YcLayerFormat, YcLayerFormatField)
GANTT_FORMAT_EDITING(YcLayerFormat, YcLayerFormatField, YcFormatFieldPosition)

GANTT_NAMED_FORMAT(YcBoxFormat, YcBoxFormatField, YcBoxFormatCollection)
GANTT_PROPERTY(YcBoxFormat, FieldsSeparatedByLines, bool, kSeparatedByLines)

GANTT_NAMED_FORMAT(YcLineFormat, YcLineFormatField, YcLineFormatCollection)

std::string YcTableFormat::Name() const {
  return toUtf8(
      readElement(*this, Text(), [](FormatBinding& row) { return row.format().getName(); }));
}

GANTT_FORMAT_FIELDS(YcTableFormat, YcTableFormatField)
GANTT_PROPERTY(YcTableFormat, FilterName, std::string,
               ofWholeFormat(RowFilter{{.at{RyHighlight::kFilterName},
                                        .type = ElementType::filter,
                                        .subType = static_cast<int>(TableKind::mainData)}}))
GANTT_PROPERTY(YcTableFormat, FieldsSeparatedByLines, bool, kSeparatedByLines)
GANTT_PROPERTY(YcTableFormat, SeparationLineColor, Argb,
               ofWholeFormat(RowLineColor{
                   {.at{RyHighlight::kLineColor}, .ifEmpty = ColorValue::kBlack}}))
GANTT_PROPERTY(YcTableFormat, ThreeDEffect, bool,
               Look{kOfWholeFormat.show, Place::kOwn}.threeDEffect())
GANTT_PROPERTY(YcTableFormat, CollapseColumn, int,
               ofWholeFormat(TableColumn{RyFormat::kCollapseField}))
GANTT_PROPERTY(YcTableFormat, IndentColumn, int, ofWholeFormat(TableColumn{RyFormat::kIndentField}))
GANTT_PROPERTY(YcTableFormat, IndentWidth, int, ofWholeFormat(kIndentWidth))

GANTT_WALK(YcTableFormatCollection, ElementList, YcTableFormat, Format)

int YcTableFormatCollection::Count() const {
  return call(*this, [](ElementList& rows) { return rows.count(); });
}

YcTableFormat YcTableFormatCollection::FormatByName(const std::string& name) const {
  return handleFor<YcTableFormat>(call(*this, [&](ElementList& rows) {
    ElementList::Element row = rows.byName(fromUtf8(name));
    if (!row) refuse<YcFormatNameDoesNotExistException>({fromUtf8(name)});
    return row;
  }));
}

YcTableFormat YcTableFormatCollection::FormatByIndex(int index) const {
  return handleFor<YcTableFormat>(call(*this, [&](ElementList& rows) {
    checkRange(index, 0, rows.count() - 1);
    return rows.byIndex(index);
  }));
}

YcBoxFormatCollection YcGantt::BoxFormatCollection() const {
  return handleFor<YcBoxFormatCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<FormatList>(control, FormatUse::box,
                                        control.project().getFormatsHighlights().boxFormats());
  }));
}

YcLineFormatCollection YcGantt::LineFormatCollection() const {
  return handleFor<YcLineFormatCollection>(call(*this, [](ActXBaseControl& control) {
    return std::make_shared<FormatList>(control, FormatUse::line,
                                        control.project().getFormatsHighlights().lineFormats());
  }));
}

}  // namespace gantt
