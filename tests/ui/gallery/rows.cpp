#include "ui/gallery/rows.h"

#include <cstdlib>

#include "app/appearance/appearance.h"
#include "app/appearance/boxes/box_handler.h"
#include "app/appearance/formats/formats_highlights.h"
#include "app/appearance/layers/layer_handler.h"
#include "app/appearance/maps/map_handler.h"
#include "app/appearance/tables/table_handler.h"
#include "app/calendars/calendar_handler.h"
#include "app/filters/filter_handler.h"
#include "app/histograms/histogram_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/model/document/project.h"
#include "app/scales/grids/date_line.h"
#include "app/scales/time_scale_handler.h"
#include "platform/ui/controls/common/file_dialog.h"
#include "platform/ui/controls/common/print_dialog.h"
#include "platform/ui/controls/pickers/color_dialog.h"
#include "platform/ui/controls/pickers/font_dialog.h"
#include "ui/controls/samples/highlight_dialogs.h"
#include "ui/dialogs/filters/filter_dialogs.h"
#include "ui/elements/base/edit_context.h"
#include "ui/elements/base/name_dialogs.h"
#include "ui/elements/boxes/box_dialog.h"
#include "ui/elements/boxes/legend_dialog.h"
#include "ui/elements/boxes/text_plot_dialog.h"
#include "ui/elements/calendars/interval_dialog.h"
#include "ui/elements/calendars/profiles.h"
#include "ui/elements/formats/format_dialog.h"
#include "ui/elements/histograms/curve_source_dialog.h"
#include "ui/elements/histograms/histogram_dialog.h"
#include "ui/elements/histograms/ribbon_type_dialog.h"
#include "ui/elements/layers/layer_dialog.h"
#include "ui/elements/maps/map_dialog.h"
#include "ui/elements/scales/date_line_dialog.h"
#include "ui/elements/scales/section_dialog.h"
#include "ui/elements/show_dialog.h"
#include "ui/elements/tables/table_dialog.h"
#include "ui/elements/updates/update_behaviors.h"

namespace gallery {
namespace {

using gantt::YcGantt;
using gantt::detail::ActXBaseControl;
using ui::DialogContext;
using ui::DialogId;

auto byMember(bool (YcGantt::*open)()) {
  return [open](Sample& sample) { return (sample.chart.*open)(); };
}

template <class Dialog>
bool editLookOfLayer(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    app::RyHighlight& look = *control.chart().getLayerHandler().at(0)->getHighlight();
    Dialog dialog(context, look);
    if (!dialog.doModalWithFont()) return false;
    using Look = app::RyHighlight;
    for (const app::Slot slot :
         {Look::kLineType, Look::kLineThickness, Look::kLineColor, Look::kFillPattern,
          Look::kBackgroundColor, Look::kPatternBackground}) {
      look.setString(slot, dialog.getHighlight().getString(slot));
    }
    return true;
  });
}

// For elements whose collection has no `AdminElements`.
template <app::ElementType type>
bool administer(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    return ui::showDialog(context, control.chart(), {type}).changed;
  });
}

bool editBorderBox(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    app::RyTextPlotData& boxes = control.project().getTextPlotData();
    return ui::RyTextPlotEditDialog(context, boxes, 0).doModalWithFont();
  });
}

bool editLegend(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    app::RyLegendData& legend = control.project().getTextPlotData().getLegendData();
    return ui::RyLegendDialog(context, legend).doModalWithFont();
  });
}

// With the filters as their own templates.
template <class Dialog>
bool askForName(Sample& sample, auto... names) {
  return sample.open([&](ActXBaseControl& control, const DialogContext& context) {
    const ui::EditContext editing(context, control.chart());
    const auto& filters = control.project().getFilterHandler().getElementList();
    return Dialog(editing, {filters, filters}, names...).doModalWithFont();
  });
}

bool editValueList(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    const app::RyFilterHandler& filters = control.project().getFilterHandler();
    const auto cells = std::make_shared<ui::FilterCells>(*filters.at(0), filters);
    return ui::RyFilterEditListDlg(context, cells, {.type = app::FilterType::integer},
                                   {app::FilterType::integer, {5, 10}}, false)
        .doModalWithFont();
  });
}

// A dialog for one element, on a copy of it.
template <class Dialog, class Element>
std::function<bool(Sample&)> editCopyOf(Element& (*find)(app::RyBarChart&)) {
  return [find](Sample& sample) {
    sample.chart.HistogramCollection();  // makes them
    return sample.open([find](ActXBaseControl& control, const DialogContext& context) {
      ui::EditContext editing(context, control.chart());
      Element copy(find(control.chart()));
      return Dialog(editing, copy).doModalWithFont();
    });
  };
}

app::RySection& firstSection(app::RyBarChart& chart) {
  return *chart.getTimeScaleHandler().at(0)->getSection(0);
}
app::RyDateLine& firstDateLine(app::RyBarChart& chart) { return *chart.getDateLineHandler().at(0); }
app::RyTable& firstTable(app::RyBarChart& chart) { return *chart.getTableHandler().at(0); }
app::RyObjectContainer& firstBox(app::RyBarChart& chart) {
  return *chart.getProject().getObjectContainerHandler().at(0);
}
app::RyHistogram& firstHistogram(app::RyBarChart& chart) {
  return *chart.getHistogramHandler()->at(0);
}
app::RyCurve& firstCurve(app::RyBarChart& chart) {
  return *firstHistogram(chart).getCurveHandler().at(0);
}
app::RyRibbon& firstNumericRibbon(app::RyBarChart& chart) {
  return *firstHistogram(chart).getNumericScaleHandler().at(0)->getRibbon(0, 0);
}

template <class Dialog>
bool editCalendar(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    ui::EditContext editing(context, control.chart());
    app::RyCalendar copy(*control.project().getCalendarHandler().at(0));
    if constexpr (std::is_same_v<Dialog, ui::RyProfileAssignmentDialog>) {
      return Dialog(editing, copy, {}).doModalWithFont();
    } else {
      return Dialog(editing, copy, copy).doModalWithFont();
    }
  });
}

// A format of that use, in the place of its own.
app::RyFormat formatOf(app::RyBarChart& chart, app::ElementType type) {
  app::RyFormatsHighlights& formats = chart.getFormatsHighlights();
  switch (type) {
    case app::ElementType::layerFormat:
      return chart.getLayerHandler().at(0)->getRyFormat();
    case app::ElementType::tableFormat:
      return app::RyTable(*chart.getTableHandler().at(0)).getAppearanceSamples()[1]->getRyFormat();
    default:
      return *static_cast<app::RyFormatHandler*>(formats.getHandler(type))->at(0);
  }
}

template <app::ElementType type>
bool editFormat(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    ui::EditContext editing(context, control.chart());
    app::RyFormat copy = formatOf(control.chart(), type);
    const app::RyLayerBase* const layer =
        type == app::ElementType::layerFormat ? control.chart().getLayerHandler().at(0) : nullptr;
    return ui::RyFormatModify(editing, copy, {.type = type, .layer = layer}).edit();
  });
}

// The colours of its fields lead to the maps, whose dialog has an OK of its own.
template <app::ElementType type>
Row formatRow(const char* name) {
  return Row{.name = name, .open = editFormat<type>, .commitsOnTheWay = true};
}

bool editLayer(Sample& sample) {
  return sample.open([](ActXBaseControl& control, const DialogContext& context) {
    ui::EditContext editing(context, control.chart());
    app::RyLayerBase copy(*control.chart().getLayerHandler().at(0));
    return ui::RyLayerModify(editing, copy, false).edit();
  });
}

// An id without a case does not compile. That of a page, which is seen in its sheet, has no row.
std::optional<Row> rowOf(DialogId id) {
  switch (id) {
    case DialogId::printPreview:
      return Row{"print_preview", byMember(&YcGantt::OpenPrintPreview), Row::Ok::acts};
    case DialogId::pageSetup:
      return Row{"page_setup", byMember(&YcGantt::OpenPageSetup)};
    case DialogId::editDataRecord:
      return Row{
          .name = "node_record",
          .open = [](Sample& sample) { return sample.chart.EditNode(sample.chart.NodeByID("2")); },
          .commitsOnTheWay = true};
    case DialogId::editLinkRecord:
      return Row{.name = "link_record",
                 .open =
                     [](Sample& sample) {
                       return sample.chart.EditLink(*sample.chart.LinkCollection().begin());
                     },
                 .commitsOnTheWay = true};
    case DialogId::editFilter:
      return Row{"filter", [](Sample& sample) {
                   return sample.chart.FilterCollection().FilterByName("Tasks").Edit();
                 }};
    case DialogId::section:
      return Row{"time_scale_section", editCopyOf<ui::RyRibbonGridAssignmentDialog>(firstSection)};
    case DialogId::editDateLine:
      return Row{"date_line", editCopyOf<ui::RyDateLineModify>(firstDateLine)};
    case DialogId::histogram:
      return Row{"histogram", editCopyOf<ui::RyCurveNumericScaleAssignmentDialog>(firstHistogram)};
    case DialogId::curveSource:
      return Row{"curve_source", editCopyOf<ui::RyCurveSourceModify>(firstCurve)};
    case DialogId::ribbonType:
      return Row{"ribbon_type", editCopyOf<ui::RyRibbonTypeModify>(firstNumericRibbon)};
    case DialogId::intervals:
      return Row{"intervals", editCalendar<ui::RyIntervalAssignmentDialog>};
    case DialogId::profilesOfCalendar:
      return Row{"profiles_of_calendar", editCalendar<ui::RyProfileAssignmentDialog>};
    case DialogId::editTable:
      return Row{"table", editCopyOf<ui::RyTableModify>(firstTable)};
    case DialogId::editBox:
      return Row{"box_contents", editCopyOf<ui::RyObjectContainerModify>(firstBox)};
    case DialogId::filterValueList:
      return Row{"filter_values", editValueList};
    case DialogId::configureMapping:
      return Row{
          .name = "map_reference",
          .open =
              [](Sample& sample) {
                return sample.open([](ActXBaseControl& control, const DialogContext& context) {
                  ui::EditContext editing(context, control.chart());
                  const ui::MapValue present{.type = static_cast<int>(app::MapKind::color)};
                  return ui::editMapReference(editing, present).has_value();
                });
              },
          .commitsOnTheWay = true};
    case DialogId::editMap:
      return Row{"map_entries", [](Sample& sample) {
                   return sample.open([](ActXBaseControl& control, const DialogContext& context) {
                     ui::EditContext editing(context, control.chart());
                     app::RyMapStringToString& map = *control.project().getMapHandler().at(0);
                     return ui::RyMapModify(editing, map).doModalWithFont();
                   });
                 }};
    case DialogId::grouping:
      return Row{"grouping", [](Sample& sample) {
                   return sample.chart.GroupLevelLayoutCollection().AdminElements();
                 }};
    case DialogId::addElement:
      return Row{"add_element", [](Sample& sample) {
                   return askForName<ui::RyAddElementDialog>(sample, u"New filter");
                 }};
    case DialogId::copyElement:
      return Row{"copy_element", [](Sample& sample) {
                   return askForName<ui::RyCopyDialog>(sample, u"Tasks", u"Tasks1");
                 }};
    case DialogId::elements:
      return Row{"link_appearances", [](Sample& sample) {
                   return sample.chart.LinkAppearanceCollection().AdminElements();
                 }};
    case DialogId::layers:
      return Row{"layers",
                 [](Sample& sample) { return sample.chart.LayerCollection().AdminElements(); }};
    case DialogId::editLayer:
      return Row{.name = "layer", .open = editLayer, .commitsOnTheWay = true};
    case DialogId::editBoxFormat:
      return formatRow<app::ElementType::boxFormat>("box_format");
    case DialogId::editLineFormat:
      return formatRow<app::ElementType::lineFormat>("line_format");
    case DialogId::editLayerFormat:
      return formatRow<app::ElementType::layerFormat>("layer_format");
    case DialogId::editTableFormat:
      return formatRow<app::ElementType::tableFormat>("table_format");
    case DialogId::editUpdateBehavior:
      return Row{"update_behavior", [](Sample& sample) {
                   return sample.open([](ActXBaseControl& control, const DialogContext& context) {
                     ui::EditContext editing(context, control.chart());
                     app::RyUpdateBehavior& first =
                         *control.project().getUpdateBehaviorHandler().at(0);
                     return ui::RyUpdateBehaviorModify(editing, first).doModalWithFont();
                   });
                 }};
    case DialogId::generalPage:
      return Row{"properties", byMember(&YcGantt::ShowPropertyPages)};
    case DialogId::nodesPage:
    case DialogId::schedulePage:
    case DialogId::objectsPage:
    case DialogId::layoutPage:
    case DialogId::borderAreaPage:
    case DialogId::linksPage:
      break;
    case DialogId::textPlotBox:
      return Row{"border_box", editBorderBox};
    case DialogId::legend:
      return Row{"legend", editLegend};
    case DialogId::about:
      return Row{"about", byMember(&YcGantt::OpenAboutBox)};
    case DialogId::lineType:
      return Row{"line", editLookOfLayer<ui::RyLineTypeDialog>};
    case DialogId::pattern:
      return Row{"pattern", editLookOfLayer<ui::RyPatternDialog>};
  }
  return {};
}

bool mixColor(Sample& sample) {
  using controls::ColorDialog;
  return ColorDialog(sample.desktop(), 0xC03E7CB1, ColorDialog::Transparency::offered).run();
}

bool chooseFont(Sample& sample) {
  return controls::FontDialog(sample.desktop(), {u"Arial", 18, 0, 0xFF3E7CB1}).run();
}

bool chooseFileToSave(Sample& sample) {
  return sample.open([](ActXBaseControl&, const DialogContext& context) {
    const controls::FileRequest request{
        .folder = context.fileFolder,
        .purpose = controls::FileRequest::Purpose::save,
        .types = {{u"PNG pictures (*.png)", {u"png"}}, {u"All files", {}}},
        .name = u"May.png"};
    return chooseFile(context.desktop, request).has_value();
  });
}

bool choosePages(Sample& sample) {
  const platform::Printers printers({{.name = u"Office"}, {.name = u"Plotter", .canColor = false}});
  const controls::PrintOffer offer{.pageCount = 6, .currentPage = true, .selection = true};
  return choosePrinter(sample.desktop(), printers, offer, {}).has_value();
}

}  // namespace

Sample::Sample(const std::string& configuration)
    : chart(support::smallPlan(support::testLookWith(configuration))) {
  setenv("PATH", (folder / "").c_str(), 1);  // random input must not find the spooler
  std::filesystem::create_directory(folder / "Archive");
  for (const char* file : {"March.png", "april.png", "Archive/plan.ini"}) {
    support::writeBytes(folder / file, "");
  }
  chart.SetSize(1280, 800);
  chart.SetDialogFolder(folder / "");
  chart.BoxCollection().Add("Note").SetFieldText(0, "Crane");
  const gantt::YcMapEntry entry = chart.MapCollection().Add("Colors").CreateEntry();
  entry.SetDataFieldValue("Survey");
  entry.SetColor(0xFFC0504D);
}

controls::Desktop& Sample::desktop() const {
  return gantt::detail::DnSessionContent::of(chart)->dialogHost().desktop;
}

std::vector<Row> rows() {
  // Those without an id, and further forms of those that have one.
  std::vector<Row> all{
      {"box_formats",
       [](Sample& sample) { return sample.chart.BoxFormatCollection().AdminElements(); }},
      {"tables", [](Sample& sample) { return sample.chart.TableCollection().AdminElements(); }},
      {"boxes", [](Sample& sample) { return sample.chart.BoxCollection().AdminElements(); }},
      {"color", mixColor},
      {"font", chooseFont},
      {"file", chooseFileToSave},
      {"print", choosePages},
      {"export", byMember(&YcGantt::OpenExportDialog), Row::Ok::acts},
      {"time_scales",
       [](Sample& sample) { return sample.chart.TimeScaleCollection().AdminElements(); }},
      {"filters", administer<app::ElementType::filter>},
      {"data_tables",
       [](Sample& sample) { return sample.chart.DataTableCollection().AdminElements(); }},
      {"maps", administer<app::ElementType::map>},
      {"update_behaviors", administer<app::ElementType::updateBehavior>},
      {"calendars",
       [](Sample& sample) { return sample.chart.CalendarCollection().AdminElements(); }},
      {"calendar_profiles",
       [](Sample& sample) { return sample.chart.CalendarProfileCollection().AdminElements(); }},
      {"date_lines",
       [](Sample& sample) { return sample.chart.DateLineCollection().AdminElements(); }},
      {"histograms",
       [](Sample& sample) { return sample.chart.HistogramCollection().AdminElements(); }},
  };
  for (int number = 0; number <= UINT16_MAX; ++number) {
    if (const std::optional<Row> row = rowOf(DialogId{number})) {
      all.emplace_back(*row).id = DialogId{number};
    }
  }
  return all;
}

}  // namespace gallery
