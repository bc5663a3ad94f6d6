#pragma once

#include <optional>
#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/formats.h"
#include "gantt/format.h"
#include "gantt/node.h"

namespace gantt {

struct YcBoxExtent {
  int Width;
  int Height;
};

struct YcBoxFieldHit {
  YcBoxFormat Format;
  int FormatFieldIndex;
};

// A note that floats over the diagram, at a place of its own or beside a node. Its format says
// which fields it has. Lengths are 1/100 mm.
//
//   const YcBox note = chart.BoxCollection().Add("Note");
//   note.SetFieldText(0, "Waiting for the permit");
//   note.SetNodeID("2");
//   note.SetXYOffset(500, 800);
//   chart.BoxCollection().Update();
class YcBox : public Handle {
 public:
  std::string Name() const;
  void SetName(const std::string& name) const;
  // For YcBoxCollection::AddBySpecification, also of another control.
  std::string Specification() const;

  // ---- What it shows

  bool Visible() const;
  void SetVisible(bool visible) const;
  // One of YcGantt::BoxFormatCollection.
  std::string FormatName() const;
  void SetFormatName(const std::string& name) const;
  // The text of a field, or the file of a graphics field. A backslash and an "n" begin a new line.
  // A field that the format lacks throws YcIndexOutOfRangeException. The texts keep their indexes
  // when a field is removed from the format.
  std::string FieldText(int index) const;
  void SetFieldText(int index, const std::string& text) const;

  // Its frame, and the line to its node.
  Argb LineColor() const;
  void SetLineColor(Argb color) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  int LineThickness() const;
  void SetLineThickness(int thickness) const;
  // −100 to 100; what has a higher one is drawn over it.
  int Priority() const;
  void SetPriority(int priority) const;
  // Only a box that is in the chart can be marked. It isn't saved.
  bool Marked() const;
  void SetMarked(bool marked) const;

  // ---- Its place: the reference point of the box lies at the offsets from the origin, which is a
  // point of the diagram or of its node. A free box stays within the diagram.

  YcBoxOrigin Origin() const;
  void SetOrigin(YcBoxOrigin origin) const;
  YcBoxReferencePoint ReferencePoint() const;
  void SetReferencePoint(YcBoxReferencePoint point) const;
  std::optional<YcPoint> GetXYOffset() const;  // nothing once it is removed
  bool SetXYOffset(int x, int y) const;
  // What its format takes by itself: several lines of text may make the box higher.
  std::optional<YcBoxExtent> GetActualExtent() const;

  // The node that it moves and hides with; empty for none. The offsets stay, so the box jumps. When
  // it is deleted the box is free again, and when the whole chart is emptied it waits for the node.
  std::string NodeID() const;
  void SetNodeID(const std::string& id) const;
  // The same with new offsets, so that it stays where it is; an empty handle frees it. False for a
  // box that isn't in the chart yet, and for a node of another control.
  bool AnchorToNode(const YcNode& node) const;
  bool AnchoringLineVisible() const;
  void SetAnchoringLineVisible(bool visible) const;

  // ---- In the pixels of YcGantt::RenderPng. Nothing, or false, until it is in the chart.

  std::optional<YcPoint> GetTopLeftPixel() const;
  bool SetXYOffsetByTopLeftPixel(int x, int y) const;
  std::optional<YcBoxFieldHit> IdentifyFormatField(int x, int y) const;
};

// YcGantt::BoxCollection. A new box enters the chart with `Update`.
class YcBoxCollection : public Handle {
 public:
  int Count() const;
  // Empty when there is none.
  YcBox BoxByName(const std::string& name) const;
  YcBox BoxByIndex(int index) const;
  Iterator<YcBox> begin() const;
  Iterator<YcBox> end() const;
  YcBox FirstBox() const;
  YcBox NextBox() const;

  // Each throws for a name that is empty or in use.
  YcBox Add(const std::string& name) const;
  YcBox Copy(const std::string& source, const std::string& name) const;
  YcBox AddBySpecification(const std::string& specification) const;
  bool Remove(const std::string& name) const;
  void Update() const;
  bool AdminElements() const;  // in a dialog: see YcLinkAppearanceCollection
};

}  // namespace gantt
