#pragma once

#include <string>

#include "gantt/handle.h"
#include "gantt/values.h"

namespace gantt {

// The settings of the small window that tells the dates of a bar while a user drags it; in a web
// page it is a tooltip. Each of its formats gives a line. Without any it tells start and end. From
// YcGantt::InfoWindow.
class YcInfoWindow : public Handle {
 public:
  bool Visible() const;
  void SetVisible(bool visible) const;

  // Such as "DD.MM.YYYY hh:mm". An empty or faulty one throws YcNoValidDateFormatException.
  std::string OutputFormatForStartDate() const;
  void SetOutputFormatForStartDate(const std::string& format) const;
  std::string OutputFormatForEndDate() const;
  void SetOutputFormatForEndDate(const std::string& format) const;
  std::string OutputFormatForCenterDate() const;
  void SetOutputFormatForCenterDate(const std::string& format) const;
  // From the start to the end, such as "C3 days C2 \h": "C3" to "C0" are days, hours, minutes and
  // seconds. Each counts what the greater units leave, named or not: "C2 \h" tells "6 h" of 30.
  // Letters that would be a part of a date, as "hh" is, have backslashes.
  std::string OutputFormatForDuration() const;
  void SetOutputFormatForDuration(const std::string& format) const;

  // The date from which the others are counted where their formats are like that of the duration;
  // "X" is the sign. kNoDate for none.
  DateTime ReferenceDate() const;
  void SetReferenceDate(DateTime date) const;
  bool UseReferenceDate() const;
  void SetUseReferenceDate(bool use) const;
};

}  // namespace gantt
