#pragma once

#include <unordered_set>
#include <vector>

#include "engine/core/handles.h"
#include "engine/core/selectors/selector.h"

namespace engine {

class YcChart;
class YcProject;

// One run of a selector: its rule, and the objects that it has found so far. Each is listed once;
// what has no handle, such as the root of the tree, is passed over.
class Selection {
 public:
  Selection(const SelectionRule& rule, YcProject& project) : rule(rule), project(project) {}

  const SelectionRule rule;
  YcProject& project;  // the selector's own

  KlSystem& system() const;
  // The objects that the two values of the rule name.
  template <class T>
  T& source() const {
    return find<T>(system(), rule.sourceValue);
  }
  template <class T>
  T* criterionObject() const {
    return findOrNull<T>(system(), rule.criterionValue);
  }

  void add(KlObject* object);
  template <class Objects>
  void addAll(const Objects& objects) {
    for (const auto& object : objects) add(&*object);
  }
  template <class Objects, class Condition>
  void addThose(const Objects& objects, Condition condition) {
    for (const auto& object : objects) {
      if (condition(*object)) add(&*object);
    }
  }
  void addTable(const KlObjectTable* table);  // may be null
  // Those of a list that has each only once, and none that was added before.
  template <class Objects, class Condition>
  void addNewOnes(const Objects& objects, Condition condition) {
    for (const auto& object : objects) {
      if (condition(*object) && handleOf(object) != 0) found_.push_back(object);
    }
  }
  std::vector<KlObject*> take() { return std::move(found_); }

 private:
  std::vector<KlObject*> found_;
  std::unordered_set<const KlObject*> seen_;
};

// By the source of the rule. Each refuses the criteria that it does not know.

// table_selection.cpp
void selectInProject(Selection& selection, SelectorKind kind);
void selectInChart(Selection& selection);
void selectInClient(Selection& selection);
void selectInScale(Selection& selection);
// structure_selection.cpp
void selectInNetwork(Selection& selection);
void selectInTree(Selection& selection);
void selectInStructure(Selection& selection);
void selectInBundle(Selection& selection);
// place_selection.cpp
void selectInArea(Selection& selection);
void selectInCell(Selection& selection);
void selectInBand(Selection& selection);
// usage_selection.cpp
void selectUsedAttributes(Selection& selection);
void selectUsedInChart(Selection& selection, YcChart& chart);

}  // namespace engine
