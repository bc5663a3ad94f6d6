/*
 * Implements the functions through which client programs make, change, read, scroll and destroy
 * panes. The functions run their work inside withClient, mostly by way of withPane, which finds
 * the pane and holds it for the length of the call. Inside, errors are raised with refuse or
 * require, and withClient turns them into the returned code. Attributes go through the single
 * table kPane, whichever of the four access functions was called.
 */
#include "api/panes/pane_control.h"

#include <cstdio>

#include "api/commands/command.h"
#include "api/commands/system.h"
#include "api/panes/pane.h"
#include "engine/core/attribute.h"
#include "foundation/core/guards.h"
#include "foundation/tables/handle_table.h"
#include "vocabulary/view.h"

namespace api {
namespace {

// Failures of the interface have been to the error handler already; those of panes never go there.
template <class Body>
int withClient(YcClientId clientId, const Body& body) {
  YcSystem& system = YcSystem::getSystem();
  const Ref<YcClient> client = system.findClient(clientId);
  // Without a client, the answer tells two cases apart: noSystem when there are no clients at all,
  // unknownClient when others exist but not this one.
  if (!client) return system.countClients() == 0 ? Result::noSystem : Result::unknownClient;
  const std::optional<KlError> error = failureOf(body, *client);
  return error ? error->getErrorCode() : Result::ok;
}

Pane& paneOf(KlSystem& system, Handle handle) {
  // A handle that names an object of another class is refused just like one that names nothing.
  Pane* const pane = tryFind<Pane>(system, handle);
  if (!pane) refuse(Result::invalidHandle);
  return *pane;
}

template <class Body>
int withPane(YcClientId clientId, Handle handle, const Body& body) {
  return withClient(clientId, [&](YcClient& client) {
    const Ref<Pane> pane = &paneOf(client.system(), handle);  // a call-back may destroy it
    // Checked before the body runs, since nearly everything a pane does needs its view.
    // paneDestroy does without withPane, so a pane that has lost its chart can still be destroyed.
    if (pane->view() == 0) refuse(Result::noSystem);          // its chart has gone
    body(*pane);
  });
}

void setCoordinates(Pane& pane, Coordinates coordinates) {
  pane.coordinates = coordinates;
  for (const Axis axis : bothAxes) {
    // Limits in one kind of coordinates mean nothing in the other, so they start afresh: 0 to 100
    // in percent, otherwise the first limits of the axis. This happens even if the same
    // coordinates are set again, so clients must set their own limits afterwards.
    pane.tracks[axis].limits =
        coordinates == Coordinates::percent ? Span{0, 100} : Pane::firstLimits[axis];
  }
}

template <Axis axis, int32_t Span::*end>
constexpr Attribute paneLimit(const auto& name) {
  return value(
      name,
      [](Pane& pane, int limit) {
        // A limit that does not fit is dropped without an error and the old one stays. 120 is
        // taken in world coordinates but ignored in percent, and -1 is ignored in both. The two
        // ends are not compared with each other.
        const bool fits = limit >= 0 && (pane.coordinates != Coordinates::percent || limit <= 100);
        if (fits) pane.tracks[axis].limits.*end = limit;
      },
      [](Pane& pane) { return pane.tracks[axis].limits.*end; });
}

template <Pane::End end>
Handle limitPosition(Pane& pane) {
  // Asking for a position makes both if they are missing, here as cells. To get another kind, a
  // client must set makePositions before it first reads either of them.
  pane.makePositions(PositionKind::cell);
  return pane.positionAt(end);
}

template <Axis axis>
void addFollower(Pane& pane, Call& call) {
  // The value of the call is the handle of the follower; pane is the one that leads.
  pane.addFollower(axis, paneOf(call.system, call.value));
}

template <Axis axis>
PaneScrollBar* scrollBarOf(Pane& pane) {
  const auto& bar = pane.tracks[axis].bar;
  // The record lives inside the bar, so the pointer given out is good only as long as that bar
  // exists. Without a bar the answer is null.
  return bar ? &bar->record : nullptr;
}

void showFrameLine(Pane& pane, RangeIndex index, bool shown) {
  // Has to come before the margin is set, because frameLineWidth reads this attribute back.
  pane.setViewAttribute(ViewAttr::frameLineShown[index.value], shown);
  for (const Side side : {Side::right, Side::bottom}) {
    if (index.value != indexOf(side)) continue;
    // Only right and bottom, indices 2 and 3, get a margin as wide as their line. Hiding the line
    // makes frameLineWidth answer 0, which closes the margin again.
    pane.setViewAttribute(ViewAttr::margin[index.value], pane.frameLineWidth(side));
  }
}

void setTraced(Pane& pane, bool on) {
  // Tracing starts with an empty file. The name is the same for all panes, so switching it on for
  // one also drops what another has written.
  if (on) std::remove(Pane::traceFile);
  pane.traced = on;
}

void readPaneName(Pane& pane, Call& call) {
  const int32_t room = call.outputs.text.size;
  // One place of the buffer is kept free for the end of the text: room for 10 gives at most 9
  // characters. With room for less than 2, nothing is written and no error is raised.
  if (room >= 2) call.answerText(pane.getName().left(room - 1));
}

template <auto function>
constexpr Attribute paneCallback(const auto& name) {
  return member<&Pane::callbacks, function>(name);
}

// Some rows do more than store a value: setting the coordinates resets the limits, reading a limit
// position may create it, and a name is cut to 255 characters. The left edge is read from
// measured(), which may be a follower, while the top edge is the pane's own.
constexpr AttributeRows kPaneRows = attributes({
    gets<&Pane::view>(PaneAttr::view),
    value<&Pane::userValue>(PaneAttr::userValue),
    sets(PaneAttr::name, [](Pane& pane, const KlString& name) { pane.setName(name.left(255)); }),
    gets<readPaneName>(PaneAttr::name),
    value<&Pane::window>(PaneAttr::window),
    sets<setTraced>(PaneAttr::traced).onOff().elseCode(Result::unknownMode),

    value<setCoordinates, &Pane::coordinates>(PaneAttr::coordinates)
        .oneOf<Coordinates::world, Coordinates::percent>()
        .elseCode(Result::unknownMode),
    paneLimit<Axis::x, &Span::from>(PaneAttr::leftLimit),
    paneLimit<Axis::x, &Span::to>(PaneAttr::rightLimit),
    paneLimit<Axis::y, &Span::from>(PaneAttr::topLimit),
    paneLimit<Axis::y, &Span::to>(PaneAttr::bottomLimit),
    sets<&Pane::makePositions>(PaneAttr::makePositions),
    gets<limitPosition<Pane::End::start>>(PaneAttr::startPosition),
    gets<limitPosition<Pane::End::end>>(PaneAttr::endPosition),
    value<&Pane::alignment>(PaneAttr::alignment),
    value<&Pane::alwaysKeepsWithinLimits>(PaneAttr::alwaysKeepsWithinLimits),
    gets(PaneAttr::left, [](Pane& pane) { return pane.measured().viewAttribute(ViewAttr::left); }),
    gets(PaneAttr::top, [](Pane& pane) { return pane.viewAttribute(ViewAttr::top); }),

    value<&Pane::stepsPerPage>(PaneAttr::stepsPerPage).atLeast<1>(),
    value<&Pane::snapPercent>(PaneAttr::snapPercent).in<1, 100>(),
    sets<addFollower<Axis::x>>(PaneAttr::addHorizontalFollower),
    sets<addFollower<Axis::y>>(PaneAttr::addVerticalFollower),

    gets<scrollBarOf<Axis::x>>(PaneAttr::horizontalBar),
    gets<scrollBarOf<Axis::y>>(PaneAttr::verticalBar),
    value<&Pane::barThickness>(PaneAttr::barThickness),
    value<&Pane::barLayout>(PaneAttr::barLayout),
    sets<showFrameLine>(PaneAttr::frameLineShown).onOff(),

    sets(PaneAttr::callbacksEnabled, [](Pane& pane, int on) { pane.callbacks.enabled = on == 1; }),
    paneCallback<&Pane::Callbacks::withCode>(PaneAttr::scrollCodeCallback),
    paneCallback<&Pane::Callbacks::withCodeData>(PaneAttr::scrollCodeData),
    paneCallback<&Pane::Callbacks::narrow>(PaneAttr::scrollCallback),
    paneCallback<&Pane::Callbacks::narrowData>(PaneAttr::scrollData),
    paneCallback<&Pane::Callbacks::wide>(PaneAttr::wideScrollCallback),
    paneCallback<&Pane::Callbacks::wideData>(PaneAttr::wideScrollData),
});
constexpr Attributes kPane{.rows = kPaneRows, .base = nullptr, .otherForm = Result::notAvailable};

template <class BarSide>
void setScrollBarAt(Pane& pane, Axis axis, BarSide side, BarSide start, BarSide end, int32_t on) {
  // Side none leaves the bar of this axis as it is, so a client can change one axis alone.
  if (side == BarSide::none) return;
  if (side != start && side != end) refuse(Result::unknownMode);
  // Values other than 0 and 1 change nothing and raise no error, though a wrong side has been
  // refused by then.
  if (on == 0 || on == 1) setScrollBar(pane, axis, side == start, on);
}

}  // namespace
}  // namespace api

using namespace api;

int paneCreate(YcClientId clientId, YcHandle chart, YcHandle parentView, int32_t /*unused*/,
               YcHandle* handle) {
  // Checked before the client is looked up, so these two mistakes give noSystem even for an
  // unknown client.
  if (!handle || parentView == 0) return Result::noSystem;
  return withClient(clientId, [&](YcClient& client) {
    int32_t kind = 0;
    require(ycGetViewAttr(clientId, parentView, ViewAttr::kind, &kind));
    // The kind is checked before the pane is made, because its constructor creates a view at once
    // and adds it to the parent.
    if (ViewKind{kind} != ViewKind::parent) refuse(Result::wrongViewKind);
    const Ref<Pane> pane = make<Pane>(client, chart, parentView);
    // The client's list keeps the pane alive after this call; the local reference ends with it.
    client.attachments.emplace_back(pane);
    *handle = KlHandleTable::newHandle(pane.get());
  });
}

int paneDestroy(YcClientId client, YcHandle handle) {
  return withClient(client, [&](YcClient& owner) {
    // This reference keeps the pane alive through the steps below, which take away its handle and
    // its place in the client's list before destroy() runs.
    const Ref<Pane> pane = &paneOf(owner.system(), handle);
    KlHandleTable::forget(*pane);
    std::erase(owner.attachments, pane.get());
    pane->destroy();
  });
}

int paneSetAttr(YcClientId client, YcHandle handle, int32_t attribute, int32_t value, YcText text) {
  return withPane(client, handle, [&](Pane& pane) {
    // The table answers with a code; require raises it unless it is ok, so it reaches the caller
    // by the same way as other errors.
    require(kPane.access(pane, Call::toSet(*pane.getSystem(), attribute, value, text)));
  });
}

int paneGetAttr(YcClientId client, YcHandle handle, int32_t attribute, int32_t* value, int32_t size,
                char16_t* buffer) {
  return withPane(client, handle, [&](Pane& pane) {
    require(kPane.access(pane, Call::toGet(*pane.getSystem(), attribute, {value, {size, buffer}})));
  });
}

int paneSetPtrAttr(YcClientId client, YcHandle handle, int32_t attribute, int64_t pointer) {
  return withPane(client, handle, [&](Pane& pane) {
    require(kPane.access(pane, Call::toSetPointer(*pane.getSystem(), attribute, pointer)));
  });
}

int paneGetPtrAttr(YcClientId client, YcHandle handle, int32_t attribute, int64_t* pointer) {
  return withPane(client, handle, [&](Pane& pane) {
    require(kPane.access(pane, Call::toGetPointer(*pane.getSystem(), attribute, pointer)));
  });
}

int paneScrollByOption(YcClientId client, YcHandle handle, int32_t option, int32_t value) {
  return withPane(client, handle, [&](Pane& pane) { scroll(pane, PaneScroll{option}, value); });
}

int paneSetScrollBars(YcClientId client, YcHandle handle, int32_t horizontalSide,
                      int32_t verticalSide, int32_t on) {
  return withPane(client, handle, [&](Pane& pane) {
    // The horizontal bar is handled first. If the vertical side is then refused, the change to the
    // horizontal bar stays.
    setScrollBarAt(pane, Axis::x, HorizontalBarSide{horizontalSide}, HorizontalBarSide::top,
                   HorizontalBarSide::bottom, on);
    setScrollBarAt(pane, Axis::y, VerticalBarSide{verticalSide}, VerticalBarSide::left,
                   VerticalBarSide::right, on);
  });
}

int paneSetRect(YcClientId client, YcHandle handle, int32_t x, int32_t y, int32_t width,
                int32_t height) {
  return withPane(client, handle, [&](Pane& pane) {
    {
      // Updates are held back so that the four changes to the area take effect together. The inner
      // block ends before recalculate, so updates are on again by then, and resume also runs when
      // one of the changes fails.
      pane.setViewAttribute(ViewAttr::updatesSuspended, true);
      const OnExit resume(
          [&] { ycSetViewAttr(client, pane.view(), ViewAttr::updatesSuspended, false); });
      pane.setViewAttribute(ViewAttr::areaX, x);
      pane.setViewAttribute(ViewAttr::areaY, y);
      pane.setViewAttribute(ViewAttr::areaWidth, width);
      pane.setViewAttribute(ViewAttr::areaHeight, height);
    }
    recalculate(pane);
  });
}

int paneGetRect(YcClientId client, YcHandle handle, int32_t* x, int32_t* y, int32_t* width,
                int32_t* height) {
  return withPane(client, handle, [&](Pane& pane) {
    put(x, pane.viewAttribute(ViewAttr::areaX));
    put(y, pane.viewAttribute(ViewAttr::areaY));
    put(width, pane.viewAttribute(ViewAttr::width));
    put(height, pane.viewAttribute(ViewAttr::height));
  });
}
