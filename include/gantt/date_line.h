#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/layers.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// An upright line at one date, through the diagram and the histograms, as far as the time scale
// reaches: see YcGantt::SetVisibleProjectEnd for a date behind the last task. The built-in one is
// "Today".
//
//   YcDateLine deadline = chart.DateLineCollection().Add("Deadline");
//   deadline.SetDate(handover);
//   deadline.SetText("Handover");
//   deadline.SetLabelPosition(YcLabelPosition::ycLPTopRight);
//   deadline.SetVisible(true);
//   chart.DateLineCollection().Update();
//
// A change shows in the next picture. A data field is −1 for none; one that doesn't exist throws
// YcIndexOutOfRangeException. The name of a map is empty for none; an unknown one throws
// YcElementDoesNotExistException.
class YcDateLine : public Handle {
 public:
  // A name that is empty or taken throws, and so does renaming one that a level layout names.
  std::string Name() const;
  void SetName(const std::string& name) const;
  // All of it as one text, for AddBySpecification of any control.
  std::string Specification() const;
  // Of lines with the same priority, later ones are drawn on top. An empty name means the first
  // place.
  void PutInOrderAfter(const std::string& name) const;

  bool Visible() const;
  void SetVisible(bool visible) const;
  // For a row or group: a field that says yes or no, directly or through the map. Where it is
  // empty, Visible holds.
  int VisibleDataFieldIndex() const;
  void SetVisibleDataFieldIndex(int field) const;
  std::string VisibleMapName() const;
  void SetVisibleMapName(const std::string& name) const;
  // What has the higher one is drawn on top; bars have 0. More than 16 bits throw
  // YcOutOfRangeException, and beyond ±1000 there is no difference.
  int Priority() const;
  void SetPriority(int priority) const;
  bool Identifiable() const;  // by its pixels
  void SetIdentifiable(bool identifiable) const;
  bool SnapTarget() const;  // bars that are dragged snap to it
  void SetSnapTarget(bool snaps) const;

  // ---- Where it stands

  // Setting ends AlwaysAtCurrentDate. kNoDate throws YcOutOfRangeException.
  DateTime Date() const;
  void SetDate(DateTime date) const;
  // Date reads the present time, and the line goes on with the clock, minute by minute. Switching
  // it off leaves the line at this moment.
  bool AlwaysAtCurrentDate() const;
  void SetAlwaysAtCurrentDate(bool always) const;
  // With a field it is no line through the chart: each row or group of the level layouts that name
  // it has its own, at the date of its record.
  int DateDataFieldIndex() const;
  void SetDateDataFieldIndex(int field) const;

  // ---- The line

  Argb LineColor() const;  // every colour but 0 becomes opaque
  void SetLineColor(Argb color) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  // 1 to 4 are pixels, more is 1/100 mm. Less than 1 throws YcOutOfRangeException.
  int LineThickness() const;
  void SetLineThickness(int thickness) const;

  // ---- The label, which shows once it has a position

  std::string Text() const;  // "YC_USE_DATE" shows the date
  void SetText(const std::string& text) const;
  YcLabelPosition LabelPosition() const;
  void SetLabelPosition(YcLabelPosition position) const;
  bool TurningAnnotationEnabled() const;  // it runs along the line
  void SetTurningAnnotationEnabled(bool turned) const;
  TextFont Font() const;
  void SetFont(const TextFont& font) const;
  Argb FontColor() const;  // every colour but 0 becomes opaque
  void SetFontColor(Argb color) const;
};

// The date lines of a chart: YcGantt::DateLineCollection.
class YcDateLineCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcDateLine DateLineByName(const std::string& name) const;
  YcDateLine DateLineByIndex(int index) const;
  Iterator<YcDateLine> begin() const;
  Iterator<YcDateLine> end() const;
  YcDateLine FirstDateLine() const;
  YcDateLine NextDateLine() const;  // empty behind the last

  // A new line is red and dotted, at this moment, and not visible. It shows after SetVisible and
  // Update. A name that is empty or taken throws.
  YcDateLine Add(const std::string& name) const;
  YcDateLine Copy(const std::string& name, const std::string& newName) const;
  YcDateLine AddBySpecification(const std::string& specification) const;
  // Throws YcElementCannotBeDeletedException for one that a level layout names.
  bool Remove(const std::string& name) const;
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
