#pragma once

#include <map>
#include <memory>

#include "app/base/watched.h"
#include "ui/dialogs/records/record_fields.h"

namespace app {
class RyBarChart;
class RyNode;
}  // namespace app

namespace ui {

enum class RecordMode { nodes, links, groups };

// The working copy of the record editor: the records of some nodes, links or groups, and for each
// the values that wait to be applied. One of them is the current one; it may go at any time, and
// then has no fields, but still takes values.
class EditedRecords {
 public:
  // New records only get their values: whoever has made them goes on to tell the chart.
  enum class Age { existing, created };
  EditedRecords(app::RyBarChart& chart, RecordMode mode, const std::vector<app::RyNode*>& records,
                Age age);

  app::RyBarChart& chart() const { return chart_; }
  RecordMode mode() const { return mode_; }
  bool areNew() const { return age_ == Age::created; }

  int size() const { return static_cast<int>(entries_.size()); }
  int index() const { return index_; }
  void moveTo(int index) { index_ = index; }
  bool isCurrentGone() const { return !current(); }
  // Leaves out the records that have gone. Answers what was entered for them, by field.
  std::vector<std::pair<int, app::FieldValue>> dropGone();

  // ---- The current record

  Text name() const;                        // a node's ID or a group's code; a link has none
  std::vector<RecordField> fields() const;  // those that are not hidden
  app::FieldValue get(int field) const;
  // False, and no change, when a link would lead to no node.
  bool set(int field, const app::FieldValue& value);

  // ---- All of them

  bool isModified() const { return modified_ > 0; }
  // Why they can't be applied. The record in question becomes the current one.
  std::optional<Text> check();
  // The application is asked about each that has changed. False when it has refused one, which
  // keeps its new values here, and becomes the current one.
  bool apply();

 private:
  using Values = std::map<int, app::FieldValue>;
  struct Entry {
    app::Watched<app::RyNode> record;
    Values values = {};
  };

  app::RyNode* current() const;
  FieldKind kindOf(const app::RyNode& record, int field) const;
  bool mayEdit(const app::RyNode& record, int field) const;
  bool namesNodes(const app::RyNode& link, const Values& values, int changedField) const;

  app::RyBarChart& chart_;
  RecordMode mode_;
  Age age_;
  std::vector<Entry> entries_;
  int index_ = 0;
  int modified_ = 0;  // entries with values
};

}  // namespace ui
