#pragma once

#include <functional>

#include "app/data/field_value.h"
#include "app/model/document/project.h"

namespace app {

// The document as a control uses it: opened from a definition, then filled from a data file or
// record by record.
//
//   ActXProject project(holder);
//   project.open(definition);
//   project.insertRecord(TableKind::mainData, value);
//   project.endLoading();
class ActXProject final : public RyMultiProject {
 public:
  using RyMultiProject::RyMultiProject;

  // Builds the tables and the Gantt chart, and loads the data file if one is named. Without a text,
  // the definition is read from the ".ifd" file beside the configuration. False after a message.
  bool open(TextView definition, TextView dataFile = {});
  // Adds the records of a data file to an open document.
  bool loadData(TextView dataFile);
  // Adds those of another document with the same tables, and its data file counts as this one's.
  void loadData(const ActXProject& other);
  // The data file that was loaded or saved last; empty for none.
  Text getPathName() const;

  // Records that arrive during a loading phase are shown together at its end.
  bool beginLoading();
  void endLoading();
  // Within a loading phase, which it begins if need be: the new node or link, or null when its
  // record is refused. A link needs both its nodes.
  GfDCUser* insertRecord(TableKind kind, const RecordValue& value);

 private:
  bool load(const std::function<bool(RyBarChart&)>& read);
  bool readDataFile(RyBarChart& chart, TextView dataFile);
  bool showInsertedNodes(RyBarChart& chart, bool justNodes);
};

}  // namespace app
