#pragma once

#include <functional>
#include <set>

#include "app/base/texts/text.h"

// The server opens the pictures that a chart names. The application may name any file and any
// address, in its records and in the configuration. A visitor may name what
// RyGlobalDataHolder::isOpenToVisitors allows, and what the chart names already.
namespace app {

class RyAttribute;
class RyBarChart;
class RyNode;

inline constexpr TextView kClosedPictureText =
    u"Only pictures in the folder that the file dialogs show can be chosen.";

// Whether a visitor may enter that text into a field of a record. Where texts of the field name
// pictures, a plain name such as "red.png" stands for one of the application's.
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record, int field, TextView text);
bool mayVisitorEnter(RyBarChart& chart, const RyNode& record);  // with the texts that it has

// Around a change of the settings by a visitor, in dialogs or by a whole configuration.
class VisitorPictures {
 public:
  explicit VisitorPictures(RyBarChart& chart);  // notes what is named before

  // Takes out of the settings what is named since and may not be. That goes for data fields, too,
  // when their texts have become names of pictures. True when there was anything.
  bool removeForeign(RyBarChart& chart) const;

 private:
  std::set<Text> names_;
  std::set<int> fields_;
};

}  // namespace app
