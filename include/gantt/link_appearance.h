#pragma once

#include <string>

#include "gantt/enums/appearance.h"
#include "gantt/enums/links.h"
#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// How the links that pass a filter are drawn. Where several appearances accept a link, the later
// one holds. The built-in one, "Standard", accepts all.
//
//   YcLinkAppearance links = chart.LinkAppearanceCollection().LinkAppearanceByName("Standard");
//   links.SetLineColor(0xFFB03030);
//   links.SetRoutingType(YcLinkRoutingType::ycLRTStraightLined);
//
// A change shows in the next picture. That of the line costs the same in a chart of any size; the
// others go over all links.
class YcLinkAppearance : public Handle {
 public:
  std::string Name() const;
  // The whole appearance as one text, for AddBySpecification of any control.
  std::string Specification() const;
  void PutInOrderAfter(const std::string& name) const;  // an empty name means the first place

  // ---- Which links have it

  // Empty for all links. An unknown filter throws YcElementDoesNotExistException, one that isn't
  // for links YcInvalidFilterTypeException.
  std::string FilterName() const;
  void SetFilterName(const std::string& name) const;
  bool Visible() const;
  void SetVisible(bool visible) const;

  // ---- The line

  Argb LineColor() const;  // every colour but 0 becomes opaque
  void SetLineColor(Argb color) const;
  YcLineType LineType() const;
  void SetLineType(YcLineType type) const;
  // 1 to 4 are pixels, more is 1/100 mm. Less than 1 throws YcOutOfRangeException.
  int LineThickness() const;
  void SetLineThickness(int thickness) const;
  YcLinkRoutingType RoutingType() const;
  void SetRoutingType(YcLinkRoutingType routing) const;

  // ---- Its ends

  // A number that can be no symbol is ignored.
  YcLinkPredecessorPortSymbol PredecessorPortSymbol() const;
  void SetPredecessorPortSymbol(YcLinkPredecessorPortSymbol symbol) const;
  YcLinkSuccessorPortSymbol SuccessorPortSymbol() const;
  void SetSuccessorPortSymbol(YcLinkSuccessorPortSymbol symbol) const;
  // The layers at which a link starts and ends, in place of the whole bar. They are not checked.
  std::string PredecessorLayerName() const;
  void SetPredecessorLayerName(const std::string& name) const;
  std::string SuccessorLayerName() const;
  void SetSuccessorLayerName(const std::string& name) const;
};

// YcGantt::LinkAppearanceCollection
class YcLinkAppearanceCollection : public Handle {
 public:
  int Count() const;
  // Both are empty when there is none.
  YcLinkAppearance LinkAppearanceByName(const std::string& name) const;
  YcLinkAppearance LinkAppearanceByIndex(int index) const;
  Iterator<YcLinkAppearance> begin() const;
  Iterator<YcLinkAppearance> end() const;
  YcLinkAppearance FirstLinkAppearance() const;
  YcLinkAppearance NextLinkAppearance() const;  // empty behind the last

  // A new appearance stands last, and shows after Update. A name that is empty or taken throws.
  YcLinkAppearance Add(const std::string& name) const;
  YcLinkAppearance Copy(const std::string& name, const std::string& newName) const;
  YcLinkAppearance AddBySpecification(const std::string& specification) const;
  bool Remove(const std::string& name) const;
  void Update() const;
  // Lets the user administer them in a dialog, which needs an input source: see SetInputSource.
  // True when that has changed something; handles to its elements then count as removed ones.
  bool AdminElements() const;
};

}  // namespace gantt
