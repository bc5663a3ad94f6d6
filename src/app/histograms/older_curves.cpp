/*
 * Puts the additional highlights of curves back beside the curves that they name. One pass over
 * the numbered sections collects curves and misplaced highlights, then the highlights are renamed
 * in two rounds, and last the curves left over are tidied. A selected section stays current in the
 * file, so the order of tests and reads matters.
 */
#include "app/histograms/older_curves.h"

#include <map>
#include <vector>

#include "app/base/configuration/ini_file.h"

namespace app {

Text curveHighlightSection(TextView curveSection) {
  return replaceAll(curveSection, u"CURVE", u"CurveHighlight");
}

Text additionalHighlightSection(TextView curveSection) {
  return replaceAll(curveSection, u"CURVE", u"AdditionalCurveHighlight");
}

void repairAdditionalHighlights(KlBAIniFile& file, TextView baseName) {
  if (!file.isInMemory()) return;

  std::map<Text, Text> curves;  // sections, by the names in them
  std::map<Text, Text> strayHighlights;
  for (int64_t number = 1; file.existsSection(Text(baseName) + u'_' + toText(number)); ++number) {
    const Text section = file.getSection();
    const Text name = file.readString(u"Name");
    if (!name.empty()) curves[name] = section;
    if (!file.existsSection(additionalHighlightSection(section))) continue;
    // Read from the highlight's section, which the test above has selected; the curve's own name
    // had to be read before.
    const Text owner = file.readString(u"HighlightName");
    if (!owner.empty() && owner != name) strayHighlights[owner] = file.getSection();
  }
  if (strayHighlights.empty()) return;

  // By way of other names, as two may have to change places.
  constexpr const char16_t* kOnItsWay = u"_EINDEUTIG";
  std::vector<Text> targets;
  for (const auto& [owner, section] : strayHighlights) {
    // Extracting leaves in the map just those curves that get no highlight here, for the last
    // loop. A highlight whose owner is unknown stays where it is.
    const auto curve = curves.extract(owner);
    if (!curve) continue;
    targets.push_back(additionalHighlightSection(curve.mapped()));
    file.renameSection(section, targets.back() + kOnItsWay);
  }
  for (const Text& target : targets) file.renameSection(target + kOnItsWay, target);

  for (const auto& [name, section] : curves) {
    if (file.existsSection(additionalHighlightSection(section))) continue;
    file.setSection(section);
    file.deleteKey(u"FillReference2Curve");
  }
}

}  // namespace app
