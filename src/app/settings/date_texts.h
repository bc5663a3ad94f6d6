#pragma once

#include "app/base/dates/date_reader.h"
#include "app/engine_names.h"

namespace app {

class KlBAIniFile;
class KlBATextEntryHandler;
class RyGlobalDataHolder;

// Fills the container with the words and radixes in which the engine writes dates: those of section
// "RibbonTextEntry", and English ones where it has none.
void fillDateTexts(GfDataContainer& texts, KlBAIniFile& ini);

// Writes those over them that the application supplies.
void supplyDateTexts(GfDataContainer& texts, const KlBATextEntryHandler& application);

// A date as the chart writes it. One that lies beyond the engine's times is written without words.
Text writeShownDate(RyGlobalDataHolder& holder, std::chrono::local_seconds date, TextView format);

// The form in which dates are edited that are shown in this one: the same, unless what it writes
// can't be typed anew, as a week. Then it is that of the settings, or DD.MM.YYYY.
Text formToEdit(RyGlobalDataHolder& holder, TextView shown);

// The form in which a date is edited that stands somewhere in this one: a time of day that it hides
// follows behind it.
Text formWithTime(TextView form, std::chrono::local_seconds date);

// What people mean who type a date, wherever that is: in a cell, a dialog or a filter.
//
// What the place itself would show is read as just that. Any other text is read as the data field
// has its dates, if it is divided as that form is: where "24 Dec 27" stands and the field has
// MM/DD/YYYY, 03/12/2027 is the 12th of March. A short date with points has its day first, "4.5."
// as "4.5.2027", unless the place has the month first, or behind the year in any other way than
// "YYYY-MM-DD". Where October is called "10月", "4.5." is 5 April there, too. All else has the
// order of the place, or begins with its year: "2027-03-12 08:30". Months are known by the words
// that people see, and by the English and German ones.
//
// Where only times are shown, a day has to be written out: "20.10" is a time, and "20.10." a day.
class TypedDates {
 public:
  using Time = DateReader::Time;

  // Whether an end is the last day of a period ("/e") tells the first form, also for the second.
  TypedDates(RyGlobalDataHolder& holder, TextView form, TextView formOfField = {});

  // What a text leaves out stays as it is in the former date, if there is one.
  std::optional<Time> read(TextView text, std::optional<Time> former = {}) const;
  DateError findFault(TextView text) const { return ofPlace().findFault(text); }

  const DateReader& ofPlace() const { return ofPlace_; }

 private:
  TypedDates(TextView form, TextView formOfField, int firstYear,
             const std::shared_ptr<const DateWords>& words, foundation::Language language);

  DateReader ofPlace_;
  std::vector<DateForm> others_;
};

// Of the hundred years that two digits can mean.
int firstYearOfDates(const RyGlobalDataHolder& holder);

}  // namespace app
