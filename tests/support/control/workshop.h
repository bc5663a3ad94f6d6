#pragma once

#include <gantt/gantt.h>

#include <map>
#include <string>
#include <vector>

#include "support/control/plans.h"

namespace support {

// Counted from 1 June 2025, a Sunday, which is day 1.
gantt::DateTime june(int day);

// A control with the tables of resource scheduling. It plans in days from 1 June to 1 July, all of
// which are worked. The operations are its nodes. Records are written as a text:
//
//   Workshop shop("op A On=M Load=3; op B On=M Load=2 Priority=2; link B A Lag=1");
//
//   op ID        with its task, whose ID is Task= or else its own, and with an assignment to On=
//   machine ID   one that On= names is made by itself; Group= makes that group
//   material ID, crew ID
//   needs OPERATION RESOURCE, link FROM TO, oplink FROM TO
//
// workshop.cpp lists the fields. The scheduler is told of each when it is first used; dates are
// days of June. Curve=5:10/6:0 gives a resource its points; without it, it has 1 from 1 June on.
class Workshop {
 public:
  explicit Workshop(const std::string& records = {}, const std::string& configuration = {});
  Workshop(const Workshop&) = delete;

  void add(const std::string& records);
  void use(const std::string& field);  // tells the scheduler of it
  int indexOf(const std::string& field) const;
  gantt::YcDataRecordCollection records(const std::string& table) const;

  // "A 3-6, B 1-3": the dates of the operations. A status other than 0 stands in their place.
  std::string plan() const;
  // Of all records of its table, with blanks between them; "-" for an empty one.
  std::string column(const std::string& field) const;
  // "1:1 6:0": the days on which a curve such as "Load_M" changes.
  std::string curve(const std::string& name) const;
  std::string allRecords() const;

  gantt::YcGantt chart{testLook()};
  gantt::YcResourceScheduler2 scheduler;
  std::string warnings;  // "21 11@M": their numbers, and the IDs of their records
  std::string reasons;   // the texts for operations that are not planned, line by line

 private:
  using Values = std::map<std::string, std::string>;

  void addTables();
  void addLine(const std::string& line);
  void addRecord(const std::string& table, const Values& values);
  void addResource(const std::string& table, const std::string& id, Values values);
  void assign(const std::string& operation, const std::string& resource, Values values);

  std::map<std::string, int> indexes_;
  std::map<std::string, std::string> resourceFields_;  // of assignments, by the resources' IDs
  int lastID_ = 0;
};

}  // namespace support
