/*
 * Turns the profile and interval keys of older calendars into sections of their own, in a file
 * that is held in memory. The calendars are visited by number until one is missing. For each, the
 * profiles get their names first, then each profile is converted with its intervals, and the
 * calendar's own intervals come last. Old keys are deleted as they are read.
 */
#include "app/calendars/older_calendars.h"

#include <map>
#include <set>

#include "app/base/configuration/ini_file.h"
#include "app/calendars/interval.h"

namespace app {
namespace {

class OlderCalendar {
 public:
  OlderCalendar(KlBAIniFile& file, Text section) : file_(file), section_(std::move(section)) {}

  void convert() {
    if (file_.existsKey(u"Profile1")) {
      // Has to come before any interval is converted, as definitionOf looks up the names here, and
      // an interval may refer to a profile with a higher number.
      nameProfiles();
      for (std::size_t number = 1; number <= profileNames_.size(); ++number) convertProfile(number);
      take(u"NoWorkColor");
      take(u"NoWorkFreeName");
    }
    convertIntervals(kOfCalendar, section_);
  }

 private:
  static constexpr const char16_t* kOfCalendar = u"Calendar";

  static Text profileKey(std::size_t number) { return u"Profile" + toText(int64_t(number)); }

  Text read(const Text& key) {
    // Set on each read, because the conversion moves the file to other sections in between. take
    // relies on it too when it deletes the key.
    file_.setSection(section_);
    return file_.readString(key);
  }

  Text take(const Text& key) {
    const Text value = read(key);
    file_.deleteKey(key);
    return value;
  }

  void nameProfiles() {
    std::set<Text> taken;
    for (std::size_t number = 1; !read(profileKey(number)).empty(); ++number) {
      const Text key = profileKey(number);
      const Text wanted = file_.readString(key + u"FreeName", key);
      Text name = wanted;
      // Two profiles called "Early" become "Early" and "Early_1". Intervals refer to a profile by
      // name, so no name may occur twice.
      for (int64_t suffix = 1; !taken.insert(name).second; ++suffix) {
        name = wanted + u'_' + toText(suffix);
      }
      profileNames_[key] = name;
    }
  }

  void convertProfile(std::size_t number) {
    const Text key = profileKey(number);
    const Text type = take(key);
    take(key + u"Color");
    take(key + u"FreeName");

    const Text section = section_ + u"Profile_" + toText(int64_t(number));
    file_.setSection(section);
    file_.writeString(u"Name", profileNames_[key]);
    file_.writeString(u"Type", type);
    convertIntervals(key, section);
  }

  struct Definition {
    Text profileName;
    Text info;
  };

  Definition definitionOf(const Text& value, bool ofCalendar) const {
    const std::size_t comma = value.find(u',');
    const Text kind = value.substr(0, comma);
    const Text info = comma == Text::npos ? Text() : value.substr(comma + 1);
    if (kind == u"work") return {RyInterval::kWork, info};
    if (kind != u"noWork") {
      const auto profile = profileNames_.find(kind);
      return {profile == profileNames_.end() ? Text() : profile->second, info};
    }
    if (!ofCalendar && info == u"00,00,00,00") return {RyInterval::kWork, u"00,00,00,24,00,00"};
    // A single date of a calendar is written as both start and end: "noWork,24.12.2015" gives
    // "24.12.2015,24.12.2015".
    const bool isOneDay = ofCalendar && !info.empty() && info.find(u',') == Text::npos;
    return {RyInterval::kNonWork, isOneDay ? info + u',' + info : info};
  }

  void convertIntervals(const Text& keyPrefix, const Text& ownerSection) {
    for (int64_t number = 1;; ++number) {
      const Text key = keyPrefix + u"Interval" + toText(number);
      // The first missing number ends the list. The new sections keep the old numbers, and with
      // them the order of the intervals.
      if (read(key).empty()) return;
      const auto [profileName, info] = definitionOf(take(key), keyPrefix == kOfCalendar);
      file_.setSection(ownerSection + u"Interval_" + toText(number));
      file_.writeString(u"Name", key);
      file_.writeString(u"ProfileName", profileName);
      file_.writeString(u"Info", info);
    }
  }

  KlBAIniFile& file_;
  const Text section_;
  std::map<Text, Text> profileNames_;  // by their keys
};

}  // namespace

void convertOlderCalendars(KlBAIniFile& file) {
  if (!file.isInMemory()) return;
  for (int64_t number = 1; file.existsSection(u"Calendar_" + toText(number)); ++number) {
    OlderCalendar(file, file.getSection()).convert();
  }
}

}  // namespace app
