/*
 * Turns the state of a control into the JSON reply that a page draws from. writeReply() describes
 * the view as it stands, with its panes, scroll bars, sashes, editor and phantom, while
 * writeDialogReply() tells of a dialog that waits. Places in the view become places in the picture
 * through a PictureMap, which takes account of a mirrored view; edges, alignments and cursors have
 * to be swapped alongside, or they would contradict those places. Both replies share addPicture()
 * for the changed parts of the picture and textOf() for the final text.
 */
#include "control/web/reply.h"

#include <nlohmann/json.hpp>

#include "app/appearance/tables/table.h"
#include "app/appearance/tables/table_handler.h"
#include "app/base/dates/date_time.h"
#include "app/base/texts/refusal_text.h"
#include "app/interaction/editing/field_texts.h"
#include "app/interaction/editing/in_place_editor.h"
#include "app/interaction/mouse_handler.h"
#include "app/model/chart/bar_chart.h"
#include "app/settings/global_data.h"
#include "app/settings/parameter_flags.h"
#include "app/views/bar_view.h"
#include "app/views/picture.h"
#include "app/views/scroll_bars.h"
#include "app/views/scrolling.h"
#include "app/views/world/world_view.h"
#include "foundation/core/memory_reserve.h"

namespace gantt::detail {
namespace {

using Json = nlohmann::json;

// JSON values take memory when they end, and can't fail then.
class MemoryForValues {
  foundation::MemoryReserve reserve_;
  // Declared after reserve_, which it is made from, and so released before it.
  const foundation::MemoryReserve::Use use_{reserve_};
};

// Adds the place to the members that the object already has. An empty {} arrives as null, and
// update() makes an object of it, so a place can also be written alone.
Json placed(const PictureArea& area, Json object) {
  object.update({{"x", area.x}, {"y", area.y}, {"width", area.width}, {"height", area.height}});
  return object;
}

PixelArea areaWithin(Edges edges) {
  return {edges.left, edges.top, edges.right - edges.left, edges.bottom - edges.top};
}

Json describePanes(RyBarView& view, const PictureMap& map) {
  Json panes = Json::array();
  for (const RyBarChartComponent component : kComponents) {
    const PanePlace& place = view.getViewComponent(component).getViewRect();
    if (place.isShown()) panes.push_back(placed(map.inPicture(place.inner), {{"id", component}}));
  }
  if (const RyWorldView* const world = view.getWorldView()) {
    panes.push_back(placed(map.inPicture(world->getArea()), {{"id", kWorldViewPane}}));
  }
  return panes;
}

Json describeScrollBars(RyBarView& view, const PictureMap& map) {
  Json bars = Json::array();
  // Goes through the same numbers that readScroll() in request.cpp accepts as "pane", with the
  // world view as the last.
  for (int number = 0; number <= static_cast<int>(kWorldViewPane); ++number) {
    const RyBarChartComponent pane{number};
    for (const ScrollAxis axis : {ScrollAxis::horizontal, ScrollAxis::vertical}) {
      const std::optional<GfPane::ScrollBar> bar = getScrollBar(view, pane, axis);
      const std::optional<ScrollRange> ofView =
          bar ? getScrollRange(view, pane, axis) : std::nullopt;
      if (!ofView) continue;
      const ScrollRange range = map.turned(*ofView, axis);
      bars.push_back(
          placed(map.inPicture(areaWithin(bar->place)), {{"pane", number},
                                                         {"vertical", axis == ScrollAxis::vertical},
                                                         {"min", 0},
                                                         {"max", range.length},
                                                         {"page", range.page},
                                                         {"position", range.position}}));
    }
  }
  return bars;
}

// The middle panes hold the sashes of the tables, and those of the histograms hold theirs.
Json describeSplitters(RyBarView& view, const PictureMap& map) {
  using enum YcSashType;
  const auto [left, top, width, height] = view.getPaneArea();
  const PanePlace middle = view.getViewComponent(view.getTimeComponent()).getViewRect();
  const PanePlace histograms = view.getViewComponent(RyBarChartComponent::Histogram).getViewRect();
  const auto below = [](const PanePlace& pane) { return pane.outer.y + pane.outer.height; };
  const int right = middle.outer.x + middle.outer.width;
  // A sash takes up an edge of its pane. If the middle pane begins at 100, is 500 wide and has a
  // right sash of 4, that sash lies at 596. The histograms can have one above and one below, both
  // of the same type.
  const std::pair<YcSashType, PixelArea> sashes[] = {
      {ycLeftTableDiagramSash, {middle.outer.x, top, middle.sashes.left, height}},
      {ycRightTableDiagramSash, {right - middle.sashes.right, top, middle.sashes.right, height}},
      {ycDiagramHistogramSash, {left, histograms.outer.y, width, histograms.sashes.top}},
      {ycDiagramHistogramSash,
       {left, below(histograms) - histograms.sashes.bottom, width, histograms.sashes.bottom}},
  };
  Json splitters = Json::array();
  for (const auto& [type, area] : sashes) {
    // A pane without a sash at that edge gives it no width or height.
    if (area.width <= 0 || area.height <= 0) continue;
    splitters.push_back(placed(map.inPicture(area), {{"type", type}}));
  }
  return splitters;
}

// "2027-03-08 14:00", for the calendar, with the seconds if there are any.
std::string inDigits(std::chrono::local_seconds date) {
  KlBADateTime time;
  time.setLocalTime(date);
  Text text;
  const bool hasSeconds = time.fields().tm_sec != 0;
  time.formatDateString(text, hasSeconds ? u"YYYY-MM-DD hh:mm:ss" : u"YYYY-MM-DD hh:mm");
  return toUtf8(text);
}

// For who can't see where the editor is; empty outside of the tables.
Text titleOfColumn(const ShownField& field, RyBarChart& chart) {
  const RyTablePosition side = field.getTablePosition();
  const RyTable* const table =
      side == RyTablePosition::none ? nullptr : chart.getTableHandler().getCurrentTable(side);
  return table ? table->getColumnTitle(field.getIndex()) : Text();
}

Json describeEditor(const RyInPlaceEditor& editor, const PictureMap& map, RyBarChart& chart) {
  // No open field gives null. That differs from an open cell whose input is gone, which is still
  // reported with its name.
  if (!editor.getField()) return nullptr;
  const std::string cell = toUtf8(editor.getField()->getLastingName());
  const std::optional<RyInPlaceEditor::Input> input = editor.getInput();
  if (!input) return placed({}, {{"cell", cell}});  // others have folded or deleted its row
  const bool isAtRight = input->alignment == HorizontalAlignment::right;
  // Mirroring turns right into left and left into right, and leaves the center alone. Text at the
  // right in a mirrored view gives true != true, and so "left".
  const char* const align = input->alignment == HorizontalAlignment::center ? "center"
                            : isAtRight != map.isMirrored()                 ? "right"
                                                                            : "left";
  return placed(map.inPicture(input->rect),
                {{"cell", cell},
                 {"column", toUtf8(titleOfColumn(*editor.getField(), chart))},
                 {"text", toUtf8(input->text)},
                 {"dataType", input->dataType},
                 {"date", input->date ? Json(inDigits(*input->date)) : Json()},
                 {"align", align},
                 {"multiline", input->multiline}});
}

BrowserMoves inPicture(BrowserMoves ofView, const PictureMap& map) {
  using enum BrowserMoves;
  if (!map.isMirrored()) return ofView;
  // Takes both edges out first and then sets them crosswise, so a move of both keeps both, and the
  // other flags pass through unchanged.
  BrowserMoves moves = ofView & ~(leftEdge | rightEdge);
  if (has(ofView, leftEdge)) moves |= rightEdge;
  if (has(ofView, rightEdge)) moves |= leftEdge;
  return moves;
}

// The width within which describePhantom() places a phantom. None stands for the whole picture,
// and without a world view its width is 0.
int widthOf(RyBarChartComponent pane, RyBarView& view) {
  if (pane == RyBarChartComponent::None) return view.getPictureSize().width;
  if (pane != kWorldViewPane) return view.getViewComponent(pane).getViewRect().inner.width;
  const RyWorldView* const world = view.getWorldView();
  return world ? world->getArea().width : 0;
}

// It counts from the corner of its pane.
Json describePhantom(const std::optional<PhantomDescription>& phantom, RyBarView& view,
                     const PictureMap& map) {
  if (!phantom) return nullptr;
  const auto& [area, pane, moves, others] = *phantom;
  // The areas are relative to the pane, so they must be mirrored within its width and not within
  // that of the view.
  const PictureMap ofPane = map.ofPart(widthOf(pane, view));
  Json alongside = Json::array();
  for (const PixelArea& other : others) alongside.push_back(placed(ofPane.inPicture(other), {}));
  return placed(
      ofPane.inPicture(area),
      {{"pane", pane}, {"modificationType", inPicture(moves, map)}, {"others", alongside}});
}

// Start and end belong to the view, while CSS names the sides of the screen: in a mirrored view
// resizeStart lies at the right and needs "e-resize". The diagonals swap in the same way.
const char* cssNameOf(Cursor cursor, const PictureMap& map) {
  const auto seen = [&](const char* name, const char* mirrored) {
    return map.isMirrored() ? mirrored : name;
  };
  switch (cursor) {
    using enum Cursor;
    // clang-format off
    case arrow:              return "default";
    case move:               return "move";
    case moveHorizontally:
    case resizeHorizontally: return "ew-resize";
    case moveVertically:
    case resizeVertically:   return "ns-resize";
    case copy:
    case drop:               return "copy";
    case resizeStart:        return seen("w-resize", "e-resize");
    case resizeEnd:          return seen("e-resize", "w-resize");
    case resizeFalling:      return seen("nwse-resize", "nesw-resize");
    case resizeRising:       return seen("nesw-resize", "nwse-resize");
    case splitColumns:       return "col-resize";
    case splitRows:          return "row-resize";
    case create:             return "cell";
    case link:
    case anchor:             return "crosshair";
    case remove:             return "pointer";
    case insertAbove:        return "n-resize";
    case insertBelow:        return "s-resize";
    case noDrop:             return "no-drop";
      // clang-format on
  }
  // With no default label in the switch, a compiler can warn of an enumerator that has no case.
  return "default";
}

std::string inBase64(std::string_view bytes) {
  constexpr char kDigits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
  std::string text;
  text.reserve((bytes.size() + 2) / 3 * 4);
  for (; !bytes.empty(); bytes.remove_prefix(std::min<std::size_t>(3, bytes.size()))) {
    uint32_t group = 0;
    for (std::size_t i = 0; i < 3; ++i) {
      // Without the cast, a byte above 127 would be negative where char is signed, and would spoil
      // the digits before it.
      group = group << 8 | (i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0);
    }
    for (std::size_t i = 0; i < 4; ++i) {
      // A group of n bytes fills n + 1 digits, and "=" makes up the rest. The single byte "M",
      // 0x4D, gives the group 0x4D0000, the digits 19 and 16, and so "TQ==".
      text += i <= bytes.size() ? kDigits[group >> (18 - 6 * i) & 63] : '=';
    }
  }
  return text;
}

Json describeChanges(const PictureChanges& changes) {
  if (changes.areas.empty()) return nullptr;
  Json parts = Json::array();
  for (const platform::Rect& area : changes.areas) {
    // Each part is a PNG of its own, to be drawn at x and y; the width and height below are those
    // of the whole picture.
    parts.push_back(
        {{"x", area.x}, {"y", area.y}, {"png", inBase64(packPng(changes.picture, area))}});
  }
  return {
      {"width", changes.picture.width()}, {"height", changes.picture.height()}, {"parts", parts}};
}

Json describePlaces(const SeenPlaces* seen) {
  // Null and an empty list differ: null leaves the page with the places that it has, while an
  // empty list says that there are none now.
  if (!seen) return nullptr;
  Json places = Json::array();
  for (const SeenPlaces::Place& place : seen->places) {
    places.push_back(placed(seen->map.inPicture(place.area), {{"name", nameOf(place)}}));
  }
  return places;
}

Json describeTexts(const RyGlobalDataHolder& holder) {
  constexpr std::pair<const char*, int> kTexts[] = {{"unreachable", 18449},
                                                    {"failed", 18450},
                                                    {"ended", 18451},
                                                    {"needsCookie", 18452},
                                                    {"notStored", 18453},
                                                    {"cellClosed", 18454},
                                                    {"missed", 18459},
                                                    {"cell", 18455},
                                                    {"calendar", 18456},
                                                    {"close", 18463},
                                                    {"notForTyping", RefusalText::notForTyping}};
  Json texts;
  for (const auto& [name, number] : kTexts) texts[name] = toUtf8(holder.getText(number));
  return texts;
}

// Both kinds of reply come through here, each with the name of its own picture. The texts go along
// with a first picture only.
void addPicture(Json& reply, ActXBaseControl& control, const std::string& name,
                const PictureChanges& changes) {
  reply["picture"] = name;
  reply["image"] = describeChanges(changes);
  reply["places"] = describePlaces(changes.places);
  if (changes.isFirst) reply["texts"] = describeTexts(control.holder());
}

std::string textOf(const Json& reply) {
  constexpr int kOneLine = -1;
  // Without the replace handler, dump() throws at bytes that aren't UTF-8, and one such text would
  // cost the page its whole reply.
  return reply.dump(kOneLine, ' ', false, Json::error_handler_t::replace);
}

}  // namespace

std::string writeReply(ActXBaseControl& control, const WebPage& web, const OpenPage& page,
                       const Outcome& outcome, const std::optional<PictureChanges>& changes) {
  // Declared before reply, so that it outlives it and the reserve is still in use when the JSON
  // values end.
  const MemoryForValues memory;
  RyBarView& view = control.view();
  const RyMouseHandler& mouse = control.mouse();
  const Action action = mouse.getRunningAction();
  const PictureMap map = PictureMap::of(view);
  // While another page uses the editor of the control, its visitor still types in his cell. That of
  // a page that looks may have moved, or have gone.
  const std::optional<ShownField> cell =
      outcome.cell ? ShownField::find(control.chart(), *outcome.cell) : page.edit;
  // Shows a visitor's own cell without changing the editor that belongs to the mouse handler.
  RyInPlaceEditor own(view);
  if (cell) own.resume(*cell);
  // The editor of the control is described only to the page whose turn it is, and not when the
  // outcome names a cell itself. In that case a cell that can't be found any more is reported
  // below with an empty name.
  const bool hasTurn = page.id == web.activePage && !outcome.cell;
  const RyInPlaceEditor& editor = hasTurn ? mouse.getInPlaceEditor() : own;
  const std::optional<bool> takesLetters = mouse.getInPlaceEditor().takesLetters();
  Json reply = {
      {"imageUrl", web.getImageUrl()},
      {"width", view.getPictureSize().width},
      {"height", view.getPictureSize().height},
      {"panes", describePanes(view, map)},
      {"scrollBars", describeScrollBars(view, map)},
      {"splitters", describeSplitters(view, map)},
      {"editor", outcome.cell && !cell ? placed({}, {{"cell", ""}})
                                       : describeEditor(editor, map, control.chart())},
      {"marked", toUtf8(describeLastSelected(view))},
      {"takesLetters", takesLetters ? Json(*takesLetters) : Json()},
      {"keys", mouse.getFurtherKeys()},
      {"wheelZooms", mouse.getFlag(ParameterFlag::allowZoomingPerMouseWheel)},
      {"phantom", describePhantom(mouse.getPhantomDescription(), view, map)},
      {"interaction", action == Action::none ? Json() : Json(getPublicInteractionMode(action))},
      {"cursor", cssNameOf(outcome.cursor.value_or(mouse.getCursor()), map)},
      {"tooltip", toUtf8(outcome.tooltip)},
      {"message", toUtf8(outcome.message)},
      {"valueLost", outcome.hasLostValue},
      {"valueRefused", outcome.hasRefusedValue},
      {"missed", outcome.missed},
  };
  // Without changes the keys "picture", "image" and "places" are missing altogether. With changes
  // that have no areas, "image" is there and null.
  if (changes) addPicture(reply, control, web.getPictureName(), *changes);
  return textOf(reply);
}

// Carries the dialog and its picture, and none of the panes, bars or editor that writeReply()
// describes. Optional members without a value are written as null, so their keys are there in each
// reply.
std::string writeDialogReply(ActXBaseControl& control, const WebPage& page,
                             const PictureChanges& changes, const WaitingDialog& dialog) {
  const MemoryForValues memory;
  // Bound by position, in the order of WaitingDialog. If two members of the same type trade places
  // there, such as caret and focus, this still compiles and mixes them up.
  const auto& [idleIn, caret, copied, focused, focus, message, hasLostValue] = dialog;
  Json reply;
  reply["message"] = toUtf8(message);
  reply["valueLost"] = hasLostValue;
  reply["dialog"] = {
      {"idleIn", idleIn ? Json(*idleIn) : Json()},
      {"caret", caret ? Json{{"x", caret->x}, {"y", caret->y}, {"height", caret->height}} : Json()},
      {"copied", copied ? Json(toUtf8(*copied)) : Json()},
      {"focused", toUtf8(focused)},
      {"focus", focus ? Json{{"x", focus->x},
                             {"y", focus->y},
                             {"width", focus->width},
                             {"height", focus->height}}
                      : Json()}};
  addPicture(reply, control, page.getDialogPictureName(), changes);
  return textOf(reply);
}

}  // namespace gantt::detail
