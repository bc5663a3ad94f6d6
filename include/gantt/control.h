#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "gantt/dialogs.h"
#include "gantt/enums/appearance.h"
#include "gantt/enums/control.h"
#include "gantt/enums/data.h"
#include "gantt/enums/printing.h"
#include "gantt/events.h"
#include "gantt/group.h"
#include "gantt/interaction_event_names.h"
#include "gantt/node.h"
#include "gantt/values.h"
#include "gantt/web.h"

namespace gantt {

namespace detail {
class DnSessionContent;
}

class YcBoxFormatCollection;
class YcDataDefinition;
class YcDataTableCollection;
class YcCalendarCollection;
class YcCalendarProfileCollection;
class YcHistogramCollection;
class YcLayerCollection;
class YcLineFormatCollection;
class YcLinkAppearanceCollection;
class YcMapCollection;

class YcGroupLevelLayoutCollection;
class YcHierarchyLevelLayout;
class YcNodeLevelLayout;

class YcPrinter;
class YcResourceScheduler1;
class YcResourceScheduler2;
class YcScheduler;

class YcBorderArea;
class YcBoxCollection;
class YcFilter;
class YcFilterCollection;
class YcInfoWindow;
class YcTableCollection;
class YcCalendarGridCollection;
class YcDateLineCollection;
class YcDateLineGridCollection;
class YcTimeScaleCollection;

// All that says how a chart looks and which tables it has. These are the texts themselves: for
// files see ImportConfiguration. An empty one stands for the built-in one.
//
// For some settings there is no function. Change these in the text, such as for a plan by the hour:
//
//   YcConfigurationStorage storage = YcGantt().ConfigurationStorage();
//   std::string& text = storage.Configuration;  // it has every key
//   text = std::regex_replace(text, std::regex("(Time(Step)?Unit)=YC_DAY"), "$1=YC_HOUR");
//   YcGantt chart(storage);
//
// Where a plan has shows or shifts on weekends, it also needs SetNodesUseCalendars(false), or a
// calendar that works then: nothing can be drawn or dragged within time that is free.
//
// Settings name data fields by their numbers. The built-in ones fit any definition; the numbers in
// a text count for the definition that it was written for. So with one of your own, begin with
// YcGantt({"", definition}).ConfigurationStorage().
struct YcConfigurationStorage {
  std::string Configuration;
  std::string InterfaceDefinition;

  bool operator==(const YcConfigurationStorage&) const = default;
};

// One Gantt chart: records go in, pictures come out.
//
//   gantt::YcGantt chart;
//   chart.InsertNodeRecord({"1", "Survey", start, end});
//   chart.EndLoading();
//   std::string png = chart.RenderPng();
//
// The built-in tables are
//
//   "Maindata"  0 ID, 1 Name, 2 Start, 3 End, 4 Duration (work days), 5 Done (percent),
//               6 Code (of the outline, "1.2"), 7 Team
//   "Relation"  0 Predecessor, 1 Successor, 2 Type ("FS", "SS", "FF", "SF"), 3 Lag
//
// A bar needs a start and an end, which is the moment when the work is over: a task whose last day
// is the 5th ends as the 6th begins, and the table shows the 6th. YcCalendar::AddDuration gives the
// end of so many work days, and YcScheduler works out all dates from durations and links.
//
// Controls share nothing: any number work at once, each on one thread at a time. A call that fails
// throws one of gantt/exceptions.h. One that has been moved from throws YcObjectDisposedException.
// One that has run out of memory throws std::bad_alloc from then on; it can still be destroyed.
//
// Pictures are named by files and web addresses, which this process opens. What the application
// hands over, as records or as a configuration, may name any. What the user enters, in dialogs, in
// cells or by a configuration that he imports, may name only files that SetDialogFolder shows him;
// in cells also the application's pictures, by a plain name such as "red.png". The same holds for
// the texts of a field in which he has the chart look for names.
//
// A configuration can also name files that this process writes: YCLogFile in its section
// [Parameter], and Debug and InternalDebugFileForFamilies in [ResourceScheduling]. So hand over
// only one that you trust. In what the user imports by a dialog these keys count for nothing.
class YcGantt {
 public:
  explicit YcGantt(const YcConfigurationStorage& storage = {});
  YcGantt(YcGantt&&) noexcept;
  YcGantt& operator=(YcGantt&&) noexcept;
  ~YcGantt();

  // ---- Records

  // Both begin a loading phase, in which records are only collected. They throw for an ID that is
  // empty or in use, and YcOutOfRangeException for a value that doesn't fit its field. A link to a
  // node that isn't there yet is not kept, and gives an empty handle: so nodes come first. The
  // rules of section "Consistency" in the configuration hold for changes, not for new records.
  YcNode InsertNodeRecord(const FieldValues& values);
  // "FS", the usual type, reads back as an empty one.
  YcLink InsertLinkRecord(const FieldValues& values);
  // Shows what was loaded. Whatever draws or saves the chart does that too.
  void EndLoading();
  // Replaces all values of the record that has their ID, also by those that are missing at the end,
  // which are empty; for single ones see RecordHandle. An unknown ID is inserted. Empty if refused.
  //
  // The duration of a node is the work between its start and its end. When one of them changes, by
  // this or in any other way, a new start moves the end, a new end changes the duration, and a new
  // duration moves the end; when two change, the third follows. Three new values stay as they are
  // given, and so do empty fields and new records; but a task with a duration of which only a first
  // date is written gets both. What a handler of YcNodeModifying corrects counts as such a change.
  // A duration below 0, or beyond the calendar, is refused. They count whole units, also in a field
  // for fractions.
  //
  // Where a duration is longer than the time from start to end, as the hours of a sheet are, a task
  // with a new start keeps both.
  //
  // A parent in an outline shows the dates of its children, and its record tells these, also to a
  // control to which it is passed on. It has its own ones again when it is no parent any more, and
  // while the outline is off.
  YcNode UpdateNodeRecord(const FieldValues& values);
  YcLink UpdateLinkRecord(const FieldValues& values);
  // Only the ID counts. False when the record stays; an unknown one is gone already.
  bool DeleteNodeRecord(const FieldValues& values);
  bool DeleteLinkRecord(const FieldValues& values);
  // The values of a line as in a data file, such as `1;"Roof; east";2027-03-01`. Where the columns
  // are others than the fields, this brings each value to its place:
  //
  //   const FieldValues of = chart.SplitRecord(line, ',');  // No,Work,Who,From,Until
  //   chart.InsertNodeRecord({of.at(0), of.at(1), of.at(3), of.at(4), {}, {}, {}, of.at(2)});
  //
  // Without a separator, it is a line of the file that is open, with the separator and the amounts
  // of that: beside "950,50", "1.200" is answered as "1200". Without a file, it is one of a new
  // file.
  FieldValues SplitRecord(const std::string& line, char separator = 0) const;

  // Empty when there is none. A link without a key has the ID "1|2".
  YcNode NodeByID(const std::string& id) const;
  YcLink LinkByID(const std::string& id) const;
  YcNodeCollection NodeCollection() const;
  YcLinkCollection LinkCollection() const;

  // Around a run of changes: the chart follows them once, at the end. Calls nest. An outline goes
  // by the codes that the nodes have then, so that the changes of another control may come in any
  // order. So a run has to bring each code that changes, and a deletion leaves the others as they
  // are; outside of a run it closes the gap.
  void SuspendUpdate(bool suspend);
  // Writes each node's row into the field whose index the configuration names as
  // "BARNodeRowFieldId" in its section "LayoutAttributes".
  void UpdateRowNumberFields();
  // ycReloadConfiguration deletes the records, too, and reads no data file again.
  void Reset(YcResetAction action);

  // ---- The structure of the data: see gantt/data_table.h

  YcDataTableCollection DataTableCollection() const;
  YcDataDefinition DataDefinition() const;
  // The table whose records are the nodes. Only while no table has a record. Layers, filters and
  // formats go on naming the fields that they named; the outline has no field until one is set
  // again. The start, the end and the duration, which follow each other and are planned, are those
  // that the layer "Task" shows, unless a configuration names them in its section
  // [EncryptedDataFieldIDs]: IF_ST1, IF_FI1 and IF_DUR, each with the DataFieldIndex.
  std::string NodesDataTableName() const;
  void SetNodesDataTableName(const std::string& name);

  // ---- Files

  // Replaces all records by those of a CSV file. What can't be read, or is no such file, throws,
  // and the records stay. Lines that are refused, have more values than fields, or end before they
  // start give one YcErrorOccurred, with 20 reasons at most. So does a file that is cut off, except
  // between two links. Lines that hold only separators are skipped without one. A plan can take 100
  // times the size of its file: limit those of strangers.
  //
  // A column in the place of the durations may be one of something else, such as "Cost" or
  // "People": its title tells of no durations, and most of it can't be the work between the dates.
  // It stays as it is, no bar follows it, nor does the Scheduler, and one YcErrorOccurred says so.
  //
  //   ID;Name;Start;End                   titles, which may be missing
  //   1;Survey;2027-03-01;2027-03-06      the values of a node, in the order of the fields
  //   2;"Roof; ""east""";2027-03-08       quotes around separators, quotes and line breaks
  //   ****                                a line before the links
  //   1;2
  //
  // Semicolons, or what "StandardCSVSeparator" in the section "Settings" of the configuration says,
  // may be commas or tabs, if each of the first lines has them, or a first line such as "sep=,"
  // says so. The text is UTF-8, UTF-16 or Windows-1252. A line such as "**** Maindata ****" begins
  // the records of that table; a file with such lines has to have one for the links, too.
  void Open(const std::string& file);
  // In the form and encoding of the file that was opened, with lines that haven't changed as they
  // stood; a new one is UTF-8, with such a line for each table. It is on the disk then, and is the
  // file that is open. A failure throws, and leaves an older file as it was. Only where its folder
  // takes no new files is that overwritten in place, and half written if the process is killed.
  void Save(const std::string& file);

  // For the constructor of another control.
  YcConfigurationStorage ConfigurationStorage() const;
  // The file, and beside it one of the same name that ends in ".ifd" with the tables. Other
  // sections of that one stay.
  void ExportConfiguration(const std::string& file) const;
  // Starts anew from two such files. Size and event handlers stay, and a data file that is open is
  // read again; other records and all handles are gone. A failure changes nothing. They may name
  // files to read and to write, see above.
  void ImportConfiguration(const std::string& file);

  // ---- The picture

  // 1 to 16,384 pixels each way; at first 1200 × 600.
  void SetSize(int width, int height);
  // So many pixels of the picture, in percent, for each of this size: 50 to 400, at first 100. All
  // grows alike. 200 suits a screen with two pixels in place of one. It isn't saved.
  int PixelRatio() const;
  void SetPixelRatio(int percent);
  // The bytes of a PNG file: the window as it is scrolled.
  std::string RenderPng();
  // Without sash and scroll bar; all 0 for a component that isn't shown.
  YcRect ComponentRect(YcComponentType component) const;

  // In percent, from 1 to 10,000.
  int ZoomFactor() const;
  void SetZoomFactor(int percent);
  // As far as the time scale reaches.
  void ScrollToDate(DateTime date, YcHorizontalAlignment alignment);
  // The ends of the time scale. They follow the nodes, also those that a data filter hides, until
  // they are set, and again once they are set to kNoDate; without any dates there, they show the
  // year from now on. The start has to lie before the end; an end that follows nodes gives way.
  DateTime VisibleProjectStart() const;
  void SetVisibleProjectStart(DateTime date);
  DateTime VisibleProjectEnd() const;
  void SetVisibleProjectEnd(DateTime date);

  // A small picture of the whole chart, with a frame round what is to be seen, which a visitor
  // drags. In the configuration, "WindowMode" of the world view says where it is: 1 to 4 beside the
  // chart on the left, right, top or bottom, and 5 over it. With 6, as at first, it is a window
  // that the visitor can move and close, in web pages and in RenderDesktopPng only. A configuration
  // in which it is visible shows it where there is an input source.
  bool WorldViewVisible() const;
  void SetWorldViewVisible(bool visible);

  // ---- In a web page: see gantt/web.h

  // Does what a visitor's request asks, paints, and answers JSON for the page's script.
  std::string HandleRequest(const YcRequest& request);
  // The same with an `action` of the application, such as what a button of the page stands for. It
  // finds marked what that visitor has marked, and where it scrolls, it does so for him alone.
  std::string HandleRequest(const YcRequest& request, const std::function<void()>& action);
  // For scripts that fetch their picture: the latest PNG of the control that `find` answers for the
  // ID in the query, or nothing. It may run while that control works on another thread.
  static std::optional<std::string> HandleImageRequest(
      const YcRequest& query, const std::function<const YcGantt*(const std::string& id)>& find);
  // Tells the controls of one page apart; at first "gantt". An empty one throws
  // YcOutOfRangeException.
  std::string ID() const;
  void SetID(const std::string& id);
  // The files that a page needs, by their names. For now that is the script "gantt.js" alone; there
  // is nothing for other names.
  static std::optional<YcWebResource> WebResource(std::string_view name);
  // What a request may set, besides doing what the visitor does: the size of the picture, its pixel
  // ratio, and InteractionMode. At first nothing; the page's script needs the first two.
  bool ResizingByPageAllowed() const;
  void SetResizingByPageAllowed(bool on);
  bool PixelRatioByPageAllowed() const;
  void SetPixelRatioByPageAllowed(bool on);
  bool InteractionModeByPageAllowed() const;
  void SetInteractionModeByPageAllowed(bool on);
  // Where the application answers image requests; at first "image". It may have a query of its own.
  std::string ImagePageUrl() const;
  void SetImagePageUrl(const std::string& url);

  // ---- Dialogs: see gantt/dialogs.h

  // Without a source every dialog answers Cancel at once.
  void SetInputSource(YcInputSource source);
  // The chart with the dialogs that are open; larger than RenderPng where they need that.
  std::string RenderDesktopPng();
  // For a page with the script: the source answers the request that waits with the first, and reads
  // its input from the next one, which may come to any thread, with the second. That is empty for
  // requests that mean the chart.
  std::string DialogReply(std::optional<std::chrono::steady_clock::time_point> until,
                          const YcRequest& request);
  static std::optional<YcInput> ReadInput(const YcRequest& request,
                                          const std::string& id = "gantt");
  // Paper, scaling and margins. They answer whether the user has confirmed them.
  bool OpenPrinterSetup();
  bool OpenPageSetup();
  // These answer whether the chart was printed or exported. The user is told why that has failed.
  bool OpenPrintDialog();
  bool OpenPrintPreview();
  bool OpenExportDialog();
  // File dialogs show this folder and what lies below it. Without one they say so, and cancel.
  void SetDialogFolder(const std::string& folder);
  // The settings of the chart, on pages. True when anything was applied. Some settings open the
  // chart anew: the records stay, and all handles are gone.
  bool ShowPropertyPages();
  // Each answers whether the user has confirmed it.
  bool OpenAboutBox();
  // The record editor. What it changes raises the events of any change by the user. An empty
  // handle, or one of another control, throws YcElementDoesNotExistException.
  bool EditNode(const YcNode& node);
  bool EditMarkedNodes();
  bool EditLink(const YcLink& link);
  bool EditGroup(const YcGroup& group);

  // ---- Tables, boxes and filters

  YcTableCollection TableCollection() const;
  YcBoxCollection BoxCollection() const;
  // Titles, pictures and the legend around a printed or exported chart; see gantt/border_area.h.
  YcBorderArea BorderArea() const;
  YcInfoWindow InfoWindow() const;

  YcFilterCollection FilterCollection() const;
  // Only the nodes that pass it are shown; with an empty handle, all. Groups are made of those
  // alone, while a parent in an outline goes on telling the dates of all its children. What is
  // folded stays so: nodes in it that pass show when it is opened. The filter isn't saved. One of
  // another control throws YcElementDoesNotExistException, one for links
  // YcInvalidFilterTypeException.
  YcFilter DataFilter() const;
  void SetDataFilter(const YcFilter& filter);

  // ---- Work time and load: see gantt/calendar.h and gantt/histogram.h

  YcCalendarCollection CalendarCollection() const;
  YcCalendarProfileCollection CalendarProfileCollection() const;  // those that all calendars share
  YcHistogramCollection HistogramCollection() const;

  // ---- Scheduling: see gantt/scheduler.h and gantt/resource_scheduler.h

  YcScheduler Scheduler() const;                    // dates from durations and links
  YcResourceScheduler1 ResourceScheduler1() const;  // nodes onto resources of limited capacity
  YcResourceScheduler2 ResourceScheduler2() const;  // the same from tables of your own

  // ---- Settings of the data

  // Any number of tables, which refer to each other. Only while no table has a record.
  bool ExtendedDataTablesEnabled() const;
  void SetExtendedDataTablesEnabled(bool on);
  // A field that is set goes into the record at once, and not only with Update. It isn't saved.
  bool DirectDataWritingModeEnabled() const;
  void SetDirectDataWritingModeEnabled(bool on);
  // Durations count work time: that of the calendar that a node names, or else of the active one,
  // also where none has that name. In an exported configuration, CalendarFieldID in
  // [EncryptedDataFieldIDs] is the field with the name.
  // Without this, nodes work every day; lags of links go by the active calendar all the same.
  bool NodesUseCalendars() const;
  void SetNodesUseCalendars(bool on);

  // ---- Settings of the look

  // So many rows are there at least: 0 to 2000.
  int InitialRowCount() const;
  void SetInitialRowCount(int count);
  // In 1/100 mm: a row from 2 to 32,767; the room above and below its bars, and that between its
  // sub-rows, from 0 to 10,000.
  int MinimumRowHeight() const;
  void SetMinimumRowHeight(int height);
  int RowMargins() const;
  void SetRowMargins(int margins);
  int SubRowMargins() const;
  void SetSubRowMargins(int margins);
  // The table's share of the width, up to 100 percent. With −1 it gets what its columns need, up to
  // half the picture.
  int LeftTableDiagramWidthRatio() const;
  void SetLeftTableDiagramWidthRatio(int percent);
  // 100 × diagram ÷ histograms, up to 1000. With −1 the histograms get their own height, up to a
  // third of the picture.
  int DiagramHistogramHeightRatio() const;
  void SetDiagramHistogramHeightRatio(int percent);
  // Of the dates in tables and labels; gantt/values.h has the letters. Numbers with a fraction go
  // by "DoubleOutputFormat" in the configuration, at first "I.DDD".
  std::string DateOutputFormat() const;
  void SetDateOutputFormat(const std::string& format);
  // The rectangle layer that marks where the bars of a row overlap; empty for none.
  std::string OverlapLayerName() const;
  void SetOverlapLayerName(const std::string& name);
  // Bars show where their calendar has no work time.
  bool LayersWithNonWorkInterval() const;
  void SetLayersWithNonWorkInterval(bool on);
  // A row has only the room that its bars take, and not the same above and below their middle.
  bool RowHeightReductionEnabled() const;
  void SetRowHeightReductionEnabled(bool on);
  bool FontAntiAliasingEnabled() const;
  void SetFontAntiAliasingEnabled(bool on);
  // Only links of the routing type ycLRTOrthogonalDistinguishable have round corners.
  bool RoundedLinkSlantsEnabled() const;
  void SetRoundedLinkSlantsEnabled(bool on);

  // ---- What mouse and keyboard may do

  // The tool in the user's hand. It isn't saved, and a change cancels a drag.
  YcInteractionMode InteractionMode() const;
  void SetInteractionMode(YcInteractionMode mode);

  bool InPlaceEditingOnNodesInTableEnabled() const;
  void SetInPlaceEditingOnNodesInTableEnabled(bool on);
  bool MultipleBoxMarkingAllowed() const;
  void SetMultipleBoxMarkingAllowed(bool on);
  bool TimeScaleRescalingAllowed() const;
  void SetTimeScaleRescalingAllowed(bool on);
  bool SelectedNodesMovingTogether() const;
  void SetSelectedNodesMovingTogether(bool on);
  // Those of a marked node.
  bool AllLayersMovingTogether() const;
  void SetAllLayersMovingTogether(bool on);
  // Those of any node, as at first. Otherwise a drag moves only the dates of the layer that it
  // takes hold of, so that a baseline stays; with it, the whole node can also go to another row.
  bool AllLayersMovingTogetherAlways() const;
  void SetAllLayersMovingTogetherAlways(bool on);
  bool MovingLayersAsNodeWithShiftKeyAllowed() const;
  void SetMovingLayersAsNodeWithShiftKeyAllowed(bool on);
  bool VerticalNodeMovementAllowed() const;
  void SetVerticalNodeMovementAllowed(bool on);
  bool VerticalNodeMovementViaTableAllowed() const;
  void SetVerticalNodeMovementViaTableAllowed(bool on);
  // Dragged bars snap to the layers, grids and date lines that are snap targets: from up to five
  // pixels away, or as many as "NotchingThreshold" in "[BarParameter]" says. Milestones don't snap.
  bool UseSnapTargetsInInteractions() const;
  void SetUseSnapTargetsInInteractions(bool on);
  // Where the bars of a group share its row, a dropped one is packed. Otherwise the user chooses
  // its sub-row.
  bool GroupOptimizationOnInteractionsEnabled() const;
  void SetGroupOptimizationOnInteractionsEnabled(bool on);
  // These two are only kept in the configuration.
  bool AjaxExtensionsEnabled() const;
  void SetAjaxExtensionsEnabled(bool on);
  bool WaitCursorEnabled() const;
  void SetWaitCursorEnabled(bool on);

  // ---- Settings of the events

  bool ToolTipTextSupplyingEventEnabled() const;
  void SetToolTipTextSupplyingEventEnabled(bool on);
  bool TextEntrySupplyingEventEnabled() const;
  void SetTextEntrySupplyingEventEnabled(bool on);
  bool ScrollEventsEnabled() const;
  void SetScrollEventsEnabled(bool on);
  // Events in -ing ask also during a drag that shows its changes while it lasts. In a web page none
  // does: there a phantom moves, and the release changes the chart.
  bool InInteractionEventsEnabled() const;
  void SetInInteractionEventsEnabled(bool on);
  // Changing a node during YcNodeModifying or YcDataRecordModifying throws
  // YcEventSecurityCheckException.
  bool EventsSecurityCheck() const;
  void SetEventsSecurityCheck(bool on);
  // ---- Printing and export: the whole chart, whatever the picture shows

  // The settings of the pages; see gantt/printer.h.
  YcPrinter Printer() const;
  // The reason of a failure arrives as YcErrorOccurred, and an older file stays as it was. Print
  // hands a PDF to the spooler's "lp". An empty file name throws YcOutOfRangeException.
  YcPrintResultState Print();
  YcPrintResultState PrintToPdf(const std::string& file);
  // One picture, and no PDF; ycPNGObservingPageLayout gives one for each page, numbered where the
  // name says so, as in "page%02d.png". A name without an extension gets that of the format.
  //
  // Width and height are the pixels of a bitmap, and have to fit into 16 bits. Of those that are 0,
  // one follows from the other, and two give 100 dpi; a width below −50 is minus the resolution.
  // A failure throws YcExportGraphicsWriteException, which says why, and leaves no half of a file.
  void ExportToFile(const std::string& file, YcPrintOutputFormat format, int width = 0,
                    int height = 0);

  // ---- Groups, the outline, and the order of the nodes

  // What GroupNodes makes: groups by the values of fields, or the outline. While it is on, a change
  // shows at once.
  YcArrangementType Arrangement() const;
  void SetArrangement(YcArrangementType arrangement);
  // Switches that on or off; on again builds it anew. False when no field is set for it. Throws
  // YcDataStructureNotSupportedException unless the nodes' table leads to that of the deepest
  // level, and that of each level to the one above.
  bool GroupNodes(bool on);
  // The groups at the top; see gantt/group.h.
  YcGroupCollection GroupCollection() const;
  // How they are made and what their rows look like; see gantt/level_layout.h.
  YcGroupLevelLayoutCollection GroupLevelLayoutCollection() const;
  YcHierarchyLevelLayout HierarchyLevelLayout() const;
  YcNodeLevelLayout NodeLevelLayout() const;

  // Short ways to the group levels, which count from 0 to 24. A setter adds the levels up to its
  // own; the first three show after GroupNodes(true). The built-in arrangement is the outline, in
  // which the levels have no say: see SetArrangement.
  int GroupingField(int level) const;  // −1: none
  void SetGroupingField(int level, int field);
  int GroupingOrderField(int level) const;  // that sorts the groups
  void SetGroupingOrderField(int level, int field);
  YcNodeSortingOrder GroupingSortOrder(int level) const;
  void SetGroupingSortOrder(int level, YcNodeSortingOrder order);
  int GroupingNodeSortField(int level) const;  // that sorts the bars which share a group's row
  void SetGroupingNodeSortField(int level, int field);
  bool GroupingModificationsAllowed(int level) const;
  void SetGroupingModificationsAllowed(int level, bool allowed);
  // Of one group level. −1 means all of them, and reads whether any has them. While the outline is
  // on, both go by its own bars, whatever the level.
  bool SummaryBarsVisible(int level) const;
  void SetSummaryBarsVisible(int level, bool visible);
  // The field with the codes of the outline. A new one switches the outline off.
  //
  // The chart keeps the codes in order, so they may read otherwise than they were written. When
  // that of a node changes, it moves there with all below it, and the others count anew. A new node
  // with a code in use takes that place and the children there; the node that had it comes next,
  // and all codes count anew, as when a node moves or goes. So the codes of a catalogue belong into
  // a field of their own.
  int HierarchyDataFieldIndex() const;
  void SetHierarchyDataFieldIndex(int field);

  // The three keys that sort the nodes, from 0; the same as in NodeLevelLayout.
  int SortField(int key) const;
  void SetSortField(int key, int field);
  YcNodeSortingOrder SortOrder(int key) const;
  void SetSortOrder(int key, YcNodeSortingOrder order);
  // A node whose data change keeps its row until this is called; only a bar that is dragged in a
  // sorted group takes its new one at once. False without a key. An outline keeps its order.
  bool SortNodes();

  // ---- Layers, links, maps and formats

  YcLayerCollection LayerCollection() const;
  YcLinkAppearanceCollection LinkAppearanceCollection() const;
  YcMapCollection MapCollection() const;
  YcBoxFormatCollection BoxFormatCollection() const;
  YcLineFormatCollection LineFormatCollection() const;

  // ---- The time scale, and what is drawn across the rows

  YcTimeScaleCollection TimeScaleCollection() const;
  YcDateLineCollection DateLineCollection() const;
  // The grids that rows and groups can have. Those of the time scale come from its Section.
  YcDateLineGridCollection DateLineGridCollection() const;
  YcCalendarGridCollection CalendarGridCollection() const;

  // ---- Events: see gantt/events.h
  //
  // Each has one handler; an empty function removes it. A handler may call the control, replace
  // itself or destroy the control. What it throws counts as a refusal, and comes out of the call
  // that has caused the event.

  template <class Args>
  using Handler = std::function<void(Args&)>;

  void YcNodeCreating(Handler<YcNodeCreatingEventArgs> handler);
  void YcNodeCreated(Handler<YcNodeCreatedEventArgs> handler);
  void YcNodeModifying(Handler<YcNodeModifyingEventArgs> handler);
  void YcNodeModified(Handler<YcNodeModifiedEventArgs> handler);
  void YcNodeDeleted(Handler<YcNodeDeletedEventArgs> handler);
  void YcNodesMarked(Handler<YcNodesMarkedEventArgs> handler);
  void YcGroupModified(Handler<YcGroupModifiedEventArgs> handler);
  void YcGroupsMarking(Handler<YcGroupsMarkingEventArgs> handler);
  void YcGroupsMarked(Handler<YcGroupsMarkedEventArgs> handler);
  void YcLinkCreating(Handler<YcLinkCreatingEventArgs> handler);
  void YcLinkCreated(Handler<YcLinkCreatedEventArgs> handler);
  void YcLinkModified(Handler<YcLinkModifiedEventArgs> handler);
  void YcLinkDeleting(Handler<YcLinkDeletingEventArgs> handler);
  void YcLinkDeleted(Handler<YcLinkDeletedEventArgs> handler);
  void YcDataRecordCreating(Handler<YcDataRecordCreatingEventArgs> handler);
  void YcDataRecordCreated(Handler<YcDataRecordCreatedEventArgs> handler);
  void YcDataRecordModifying(Handler<YcDataRecordModifyingEventArgs> handler);
  void YcDataRecordModified(Handler<YcDataRecordModifiedEventArgs> handler);
  void YcDataRecordDeleting(Handler<YcDataRecordDeletingEventArgs> handler);
  void YcDataRecordDeleted(Handler<YcDataRecordDeletedEventArgs> handler);
  void YcDataRecordNotFound(Handler<YcDataRecordNotFoundEventArgs> handler);
  void YcResourceSchedulingWarning(Handler<YcResourceSchedulingWarningEventArgs> handler);
  void YcResourceSchedulingProgressing(Handler<YcResourceSchedulingProgressingEventArgs> handler);
  void YcScrolling(Handler<YcScrollingEventArgs> handler);
  void YcScrolled(Handler<YcScrolledEventArgs> handler);
  void YcToolTipTextSupplying(Handler<YcToolTipTextSupplyingEventArgs> handler);
  void YcHelpRequested(Handler<YcHelpRequestedEventArgs> handler);
  void YcTextEntrySupplying(Handler<YcTextEntrySupplyingEventArgs> handler);
  void YcStatusLineWritten(Handler<YcStatusLineWrittenEventArgs> handler);
  void YcErrorOccurred(Handler<YcErrorOccurredEventArgs> handler);

  // Those of mouse and keyboard: see gantt/interaction_events.h.
  void YcNodeLeftClicking(Handler<YcNodeLeftClickingEventArgs> handler);
  void YcNodeRightClicking(Handler<YcNodeRightClickingEventArgs> handler);
  void YcNodeDoubleClicking(Handler<YcNodeDoubleClickingEventArgs> handler);
  void YcGroupLeftClicking(Handler<YcGroupLeftClickingEventArgs> handler);
  void YcGroupRightClicking(Handler<YcGroupRightClickingEventArgs> handler);
  void YcGroupDoubleClicking(Handler<YcGroupDoubleClickingEventArgs> handler);
  void YcLinkLeftClicking(Handler<YcLinkLeftClickingEventArgs> handler);
  void YcLinkRightClicking(Handler<YcLinkRightClickingEventArgs> handler);
  void YcLinkDoubleClicking(Handler<YcLinkDoubleClickingEventArgs> handler);
  void YcBoxLeftClicking(Handler<YcBoxLeftClickingEventArgs> handler);
  void YcBoxRightClicking(Handler<YcBoxRightClickingEventArgs> handler);
  void YcBoxDoubleClicking(Handler<YcBoxDoubleClickingEventArgs> handler);
  void YcTableCaptionLeftClicking(Handler<YcTableCaptionLeftClickingEventArgs> handler);
  void YcTableCaptionRightClicking(Handler<YcTableCaptionRightClickingEventArgs> handler);
  void YcTableCaptionDoubleClicking(Handler<YcTableCaptionDoubleClickingEventArgs> handler);
  void YcTimeScaleLeftClicking(Handler<YcTimeScaleLeftClickingEventArgs> handler);
  void YcTimeScaleRightClicking(Handler<YcTimeScaleRightClickingEventArgs> handler);
  void YcTimeScaleDoubleClicking(Handler<YcTimeScaleDoubleClickingEventArgs> handler);
  void YcNumericScaleLeftClicking(Handler<YcNumericScaleLeftClickingEventArgs> handler);
  void YcNumericScaleRightClicking(Handler<YcNumericScaleRightClickingEventArgs> handler);
  void YcNumericScaleDoubleClicking(Handler<YcNumericScaleDoubleClickingEventArgs> handler);
  void YcCurveLeftClicking(Handler<YcCurveLeftClickingEventArgs> handler);
  void YcCurveRightClicking(Handler<YcCurveRightClickingEventArgs> handler);
  void YcCurveDoubleClicking(Handler<YcCurveDoubleClickingEventArgs> handler);
  void YcDateLineLeftClicking(Handler<YcDateLineLeftClickingEventArgs> handler);
  void YcDateLineRightClicking(Handler<YcDateLineRightClickingEventArgs> handler);
  void YcDateLineDoubleClicking(Handler<YcDateLineDoubleClickingEventArgs> handler);
  void YcCalendarGridLeftClicking(Handler<YcCalendarGridLeftClickingEventArgs> handler);
  void YcCalendarGridRightClicking(Handler<YcCalendarGridRightClickingEventArgs> handler);
  void YcCalendarGridDoubleClicking(Handler<YcCalendarGridDoubleClickingEventArgs> handler);
  void YcWorldViewClosed(Handler<YcWorldViewClosedEventArgs> handler);
  void YcZoomFactorChanged(Handler<YcZoomFactorChangedEventArgs> handler);
  void YcSashButtonClicked(Handler<YcSashButtonClickedEventArgs> handler);
  void YcFieldSelecting(Handler<YcFieldSelectingEventArgs> handler);
  void YcInPlaceEditorShowing(Handler<YcInPlaceEditorShowingEventArgs> handler);
  void YcNodeResizeStarting(Handler<YcNodeResizeStartingEventArgs> handler);
  void YcGroupModifying(Handler<YcGroupModifyingEventArgs> handler);
  void YcBoxCreating(Handler<YcBoxCreatingEventArgs> handler);
  void YcBoxCreated(Handler<YcBoxCreatedEventArgs> handler);
  void YcBoxModifying(Handler<YcBoxModifyingEventArgs> handler);
  void YcBoxModified(Handler<YcBoxModifiedEventArgs> handler);
  void YcDateLineModifying(Handler<YcDateLineModifyingEventArgs> handler);
  void YcDateLineModified(Handler<YcDateLineModifiedEventArgs> handler);
  void YcColumnWidthResizing(Handler<YcColumnWidthResizingEventArgs> handler);
  void YcColumnWidthResized(Handler<YcColumnWidthResizedEventArgs> handler);
  void YcColumnWidthOptimizing(Handler<YcColumnWidthOptimizingEventArgs> handler);
  void YcTableWidthResizing(Handler<YcTableWidthResizingEventArgs> handler);
  void YcTableWidthResized(Handler<YcTableWidthResizedEventArgs> handler);
  void YcHistogramsHeightResizing(Handler<YcHistogramsHeightResizingEventArgs> handler);
  void YcHistogramsHeightResized(Handler<YcHistogramsHeightResizedEventArgs> handler);
  void YcTimeScaleSectionStartModifying(Handler<YcTimeScaleSectionStartModifyingEventArgs> handler);
  void YcTimeScaleSectionStartModified(Handler<YcTimeScaleSectionStartModifiedEventArgs> handler);
  void YcTimeScaleSectionRescaling(Handler<YcTimeScaleSectionRescalingEventArgs> handler);
  void YcTimeScaleSectionRescaled(Handler<YcTimeScaleSectionRescaledEventArgs> handler);
  void YcNumericScaleRescaling(Handler<YcNumericScaleRescalingEventArgs> handler);
  void YcNumericScaleRescaled(Handler<YcNumericScaleRescaledEventArgs> handler);

 private:
  friend class detail::DnSessionContent;
  std::shared_ptr<detail::DnSessionContent> content_;
};

}  // namespace gantt
