/*
 * Holds what the classes for grids and date lines have in common: the rows for their slots and
 * look, and the macros that define the shared members. A change made through these rows ends in
 * showGridOrLineChange, which picks the handler at run time, so one row serves both kinds of
 * element. The collection macro builds its class names from a noun: DateLine gives YcDateLine and
 * YcDateLineCollection.
 */
#pragma once

#include "app/scales/grids/grid_and_line.h"
#include "control/base/look_properties.h"

// What grids and date lines share.
namespace gantt::detail {

// Of a grid or a date line, by its handler.
void showGridOrLineChange(ElementBinding& element, Place changed);

// For slots of the element itself, while kGridLook makes the rows for its colors and patterns.
// Both need the same function, as it tells the two sorts of place apart.
constexpr Slots kOfGrid{showGridOrLineChange};
constexpr Look kGridLook{showGridOrLineChange};

// Uses a slot of the common base, so it fits grids and date lines alike.
constexpr auto kGridVisible = kOfGrid.yesNo(RyGridAndLineBase::kVisible);

// The members that all three classes have.
#define GANTT_GRID_OR_LINE(Class)                                                          \
  GANTT_NAME(Class)                                                                        \
  GANTT_LINE(Class, kGridLook)                                                             \
  GANTT_PROPERTY(Class, Visible, bool, kGridVisible)                                       \
  GANTT_PROPERTY(Class, VisibleDataFieldIndex, int,                                        \
                 kOfGrid.dataField(RyGridAndLineBase::kVisibleField))                      \
  GANTT_PROPERTY(Class, VisibleMapName, std::string,                                       \
                 kOfGrid.reference(RyGridAndLineBase::kVisibleFieldMap, ElementType::map)) \
  GANTT_PROPERTY(Class, Priority, int, kOfGrid.number(RyGridAndLineBase::kDrawingPriority))

// And those of their collections.
#define GANTT_GRIDS_OR_LINES(Noun)                           \
  GANTT_ELEMENTS(Yc##Noun##Collection, Yc##Noun, Noun)       \
  GANTT_ADD_AND_COPY(Yc##Noun##Collection, Yc##Noun)         \
  GANTT_ADD_BY_SPECIFICATION(Yc##Noun##Collection, Yc##Noun) \
  GANTT_REMOVE(Yc##Noun##Collection)                         \
  GANTT_UPDATE(Yc##Noun##Collection)

}  // namespace gantt::detail
