#include "ui/elements/tables/table_rows.h"

#include <algorithm>

#include "app/appearance/appearance.h"
#include "app/appearance/tables/table.h"
#include "app/appearance/tables/table_editing.h"
#include "app/base/texts/number_text.h"
#include "app/grouping/group_handler.h"
#include "app/model/chart/bar_chart.h"
#include "platform/ui/controls/buttons.h"
#include "ui/elements/base/usual_columns.h"
#include "ui/elements/formats/format_dialog.h"

namespace ui {
namespace {

using app::ElementType;
using app::RyFormat;
using app::RyHighlight;
using app::RyTable;

using InTable = Column<RyHighlight>;

enum RowText {
  kGenerateMissing = 14647,
};

bool isCaption(const app::RyAttribute& row) { return row.getIDString() == app::kStandardCaptionId; }

bool isStandard(const app::RyAttribute& row) {
  return isCaption(row) || row.getIDString() == app::kStandardListId;
}

// ---- The format of a row, which others may share

void giveOwnFormat(RyTable& table, RyHighlight& row) {
  app::RyHandler& formats = table.formats();
  const Text name = formats.getElementList().makeUniqueName(row.getName());
  formats.addElement(formats.cloneElementNamed(*table.getFormatOf(&row), name));
  row.setString(RyHighlight::kFormatName, name);
}

// For a change, which the other rows don't share.
RyFormat& provideOwnFormat(RyTable& table, RyHighlight& row) {
  const RyFormat* const format = table.getFormatOf(&row);
  const bool isShared = std::ranges::any_of(table.highlights(), [&](const RyHighlight& other) {
    return other.getName() != row.getName() && table.getFormatOf(&other) == format;
  });
  if (isShared) giveOwnFormat(table, row);
  return *table.getFormatOf(&row);
}

template <class T>
InTable::Of<T> ofFormat(RyTable& table, std::function<Value<T>(RyFormat&)> value) {
  return [&table, value](RyHighlight& row) -> Value<T> {
    return {[&, value] { return value(*table.getFormatOf(&row)).get(); },
            [&, value](const T& to) {
              if (value(*table.getFormatOf(&row)).get() != to) {
                value(provideOwnFormat(table, row)).set(to);
              }
            }};
  };
}

// ---- Values of a row's highlight, and of its format

Value<bool> outerLines(RyHighlight& row) {
  return property(row, &RyHighlight::isFramed, &RyHighlight::setFramed);
}

Value<bool> solidFrame(RyHighlight& row) {
  return property(row, &RyHighlight::has3DEffect, &RyHighlight::set3DEffect);
}

Value<Argb> lineColor(RyHighlight& row) {
  const Value<Argb> inside = color(row, RyHighlight::kSeparationLineColor);
  const Value<Argb> around = color(row, RyHighlight::kLineColor);
  return {inside.get, [=](Argb to) { inside.set(to), around.set(to); }};
}

Value<bool> innerLines(RyFormat& format) {
  return {[&format] { return format.areFieldsSeparated(true); },
          [&format](bool on) { format.setFieldSeparatorsVisible(on); }};
}

// What stands for a column that is chosen with the fields of the row.
constexpr TextView kChosenWithFields = u"?";
constexpr TextView kNone = u"-1";

Value<Text> treeColumn(RyFormat& format, app::Slot slot) {
  return {[&format, slot] {
            const Text& stored = format.getString(slot);
            return hasSeveralLines(format) && stored != kNone ? Text(kChosenWithFields) : stored;
          },
          [&format, slot](const Text& to) {
            if (to != kChosenWithFields) {
              format.setString(slot, to);
            } else if (format.getString(slot) == kNone) {
              format.setString(slot, {});
            }
          }};
}

Choices<Text> columnsOf(const RyTable& table) {
  const Choices<Text>::List fixed{{Text(u"<no>"), Text(kNone)},
                                  {Text(u"<automatically>"), {}},
                                  {Text(u"<via Edit dialog only>"), Text(kChosenWithFields)}};
  const auto number = [](const Text& name) {
    return app::toText(app::getFieldIndexByName(name) + 1);
  };
  const auto list = [&table, number] {
    Choices<Text>::List all;
    for (int column = 0; column < table.getNoOfColumns(); ++column) {
      const Text name = app::getFieldNameByIndex(column);
      all.push_back({number(name), name});
    }
    return all;
  };
  Choices<Text> choices(list, number);
  for (const Choice<Text>& one : fixed) choices = choices.with(one.text, one.value);
  return choices;
}

Columns<RyHighlight> rowColumns(RyEditorHelper& list, RyTable& table) {
  EditContext& context = list.context();
  const auto ofColumn = [&](TextView heading, app::Slot slot) {
    const auto fits = [&table](RyHighlight& row, const CellContent& column) {
      const Text& name = std::get<Text>(column);
      return name == kNone ||
             (name == kChosenWithFields) == hasSeveralLines(*table.getFormatOf(&row));
    };
    const auto column = [slot](RyFormat& format) { return treeColumn(format, slot); };
    return InTable::choice<Text>(heading, ofFormat<Text>(table, column), columnsOf(table))
        .offersIf(fits)
        .allowedIf(fits)
        .width(130);
  };
  // In the tree view style the engine chooses the column.
  const auto inRows = [&table](const InTable& column) {
    return column
        .enabledIf([&table](RyHighlight&) {
          return !table.isTreeViewStyle() || table.isTreeViewStyleColumnManually();
        })
        .existsIf([](RyHighlight& row) { return !isCaption(row); }, u"<not available>");
  };
  const auto isAutomatic = [](const CellContent& filter) {
    return std::get<Text>(filter) == app::kAutomatically;
  };
  const auto filter = text(RyHighlight::kFilterName, app::kAlways);

  Columns<RyHighlight> columns{
      filterColumn<RyHighlight>(context, filter,
                                context.filterNames(app::TableKind::mainData)
                                    .with(u"<automatically>", Text(app::kAutomatically)))
          .offersIf([=](RyHighlight&, const CellContent& one) { return !isAutomatic(one); })
          .enabledIf([](RyHighlight& row) { return !app::isBuiltInRow(row); })
          .ofOneRow()
          .width(110),
      InTable::check(u"Outer separation lines", outerLines),
      InTable::check(u"Inner separation lines", ofFormat<bool>(table, innerLines)),
      InTable::color(u"Line color", lineColor),
      InTable::check(u"3D effect", solidFrame),
      inRows(ofColumn(u"+/- column", RyFormat::kCollapseField)),
      inRows(InTable::spin(u"Indent width", ofFormat<int>(table, number(RyFormat::kIndentWidth)),
                           {u"%4.1f mm", 100, 10, 0, 32000})
                 .width(100))};
  if (!table.isTreeViewStyle()) {
    columns.insert(columns.end() - 1, inRows(ofColumn(u"Indent column", RyFormat::kIndentField)));
  }
  return columns;
}

// ---- What is done with rows

// A format belongs to the row that has its name.
void renameFormat(RyTable& table, RyHighlight& row, TextView former) {
  RyFormat& format = *table.getFormatOf(&row);
  if (format.getName() != former || table.getFormat(row.getName())) return;
  format.setName(row.getName());
  for (RyHighlight& user : table.highlights()) {
    if (user.getString(RyHighlight::kFormatName) == former) {
      user.setString(RyHighlight::kFormatName, row.getName());
    }
  }
}

bool editFormat(EditContext& context, RyTable& table, RyHighlight& row) {
  const auto samples = RyTable(table).getAppearanceSamples();
  const auto sample = std::ranges::find(samples, row.getName(), &app::RyAppearance::getName);
  RyFormat& copy = (*sample)->getRyFormat();
  const FormatUse use{.type = ElementType::tableFormat, .isCaption = isCaption(row)};
  if (!RyFormatModify(context, copy, use).edit()) return false;
  RyFormat& own = provideOwnFormat(table, row);
  copy.setName(own.getName());
  for (const app::Slot slot : {RyFormat::kColumnWidths, RyFormat::kTableWidth,
                               RyFormat::kTreeViewStyle, RyFormat::kTreeViewColumnManually}) {
    copy.setString(slot, own.getString(slot));
  }
  table.formats().replaceElement(own, table.formats().cloneElement(copy));
  return true;
}

}  // namespace

ElementKind tableRows(RyTable& table) {
  const auto asRow = [](app::RyAttribute& element) -> RyHighlight& {
    return static_cast<RyHighlight&>(element);
  };
  return {
      .type = ElementType::tableRow,
      .columns = [&table](RyEditorHelper& list) { return boundTo(list, rowColumns(list, table)); },
      .offersNew = false,
      .leastCount = 2,
      .appliesToAll = true,
      .isFixed = app::isBuiltInRow,
      .keepsPlace = isStandard,
      // It applies to none until its filter is chosen.
      .prepareNew =
          [&table, asRow](RyEditorHelper&, app::RyAttribute& copy) {
            giveOwnFormat(table, asRow(copy));
            copy.setString(RyHighlight::kFilterName, app::kNever);
          },
      .renamed = [&table, asRow](app::RyAttribute& row,
                                 TextView former) { renameFormat(table, asRow(row), former); },
      .edit = [&table, asRow](
                  RyEditorHelper& list,
                  app::RyAttribute& row) { return editFormat(list.context(), table, asRow(row)); },
      .buttons = [&table](RyEditorHelper& list) -> std::vector<Layout> {
        const auto levels = [&list] { return list.context().chart.getGroupHandler().size(); };
        return {iconButton(Icon::generateMissing,
                           list.context().textOf(kGenerateMissing, ElementType::tableRow),
                           [&table, levels] { createGroupRows(table, levels()); })
                    .enabledIf([&table, levels] { return lacksGroupRows(table, levels()); })};
      }};
}

}  // namespace ui
