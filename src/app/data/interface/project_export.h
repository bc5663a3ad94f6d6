#pragma once

#include <unordered_map>

#include "app/data/interface/csv.h"
#include "app/data/interface/definition.h"

namespace app {

// Turns the tasks of the dialect "MSPROJECTNXF", whose columns are fixed, into ordinary records:
// durations get short units and a code beside them, and the tasks of a sub-project are numbered
// below the task that stands for it. One converter serves one file, from its first task on.
class ProjectExportConverter {
 public:
  void convert(const GqTableInfo& table, CsvRow& values);

 private:
  void numberTask(CsvRow& values);

  bool isFirstTask_ = true;
  Text mainProject_;
  Text project_;
  Text taskNumber_;  // the last one of the main project
  std::unordered_map<Text, Text> taskOfSubProject_;
};

// The name of a project by its file: without the folders, and without ".mpp".
TextView projectNameOf(TextView path);

}  // namespace app
