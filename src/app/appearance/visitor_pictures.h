#pragma once

#include <array>
#include <set>

#include "app/base/texts/text.h"
#include "app/data/field_reference.h"
#include "app/settings/picture_field.h"

// The server opens the pictures that a chart names. The application may name any file and any
// address, in its records and in the configuration. A visitor may name what
// RyGlobalDataHolder::isOpenToVisitors allows, and what the chart names already.
//
// Names in the settings are judged when a visitor changes these. Texts of records are judged twice:
// what he enters where the application looks for names, so that no saved plan hands it back as the
// application's own; and what a field holds that he has made a source of names, whenever a picture
// is opened.
namespace app {

class RyBarChart;
class RyNode;

// Whether a visitor may enter that text into a field of a record. Where the application's records
// name pictures, it may name one that is open to him, or none.
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record, int field, TextView text);
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record);  // with the texts that it has

// Around a change of the settings by a visitor, in dialogs or by a whole configuration.
class VisitorPictures {
 public:
  enum class Change { allowed, restricted, refused };

  explicit VisitorPictures(RyBarChart& chart);  // notes what is named before

  // Refused are names in the settings that are new and closed to visitors: they are taken out. A
  // change is restricted where data fields have become sources of names, which from now on open
  // only what is open to visitors; or where the chart would fill a field that names pictures with
  // texts from elsewhere, which it doesn't.
  Change judge(RyBarChart& chart) const;

 private:
  bool removeForeignNames(RyBarChart& chart) const;
  bool markNewSources(RyBarChart& chart) const;
  bool takeBackRoles(RyBarChart& chart) const;

  std::set<Text> names_;
  std::set<PictureField> fields_;
  std::array<int, kPseudoFields> roles_;
};

}  // namespace app
