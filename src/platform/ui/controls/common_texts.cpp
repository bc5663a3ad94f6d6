#include "platform/ui/controls/common_texts.h"

#include <algorithm>
#include <iterator>

namespace controls {
namespace {

struct BuiltInText {
  CommonText id;
  TextView text;
};

constexpr BuiltInText kEnglishTexts[] = {
    {CommonText::ok, u"OK"},
    {CommonText::cancel, u"Cancel"},
    {CommonText::close, u"Close"},
    {CommonText::apply, u"&Apply"},
    {CommonText::message, u"Message"},
    {CommonText::question, u"Question"},
    {CommonText::yes, u"&Yes"},
    {CommonText::no, u"&No"},
    {CommonText::openTitle, u"Open"},
    {CommonText::saveTitle, u"Save As"},
    {CommonText::openFile, u"&Open"},
    {CommonText::saveFile, u"&Save"},
    {CommonText::folder, u"Folder:"},
    {CommonText::files, u"&Files:"},
    {CommonText::fileName, u"File &name:"},
    {CommonText::fileType, u"File &type:"},
    {CommonText::allFiles, u"All files"},
    {CommonText::fileNameMissing, u"Please enter the name of a file."},
    {CommonText::fileNameTooLong, u"The name of the file is too long."},
    {CommonText::fileOutside, u"Only the files within this folder can be chosen."},
    {CommonText::fileNotFound, u"\"%1\" was not found."},
    {CommonText::fileExists, u"\"%1\" exists already. Replace it?"},
    {CommonText::fileNotWritable, u"\"%1\" can't be written there."},
    {CommonText::noFolder, u"This application offers no folder for files."},
    {CommonText::ownSheet, u"Sheet of the printer"},
    {CommonText::colors, u"Colors"},
    {CommonText::printRange, u"Print range"},
    {CommonText::allPages, u"&All"},
    {CommonText::currentPage, u"C&urrent page"},
    {CommonText::selection, u"&Selection"},
    {CommonText::pages, u"Pa&ges"},
    {CommonText::pageNumbers, u"Page numbers"},
    {CommonText::wrongPages, u"Please enter pages from 1 to %1, such as \"1-3\"."},
    {CommonText::tooManyRanges, u"The number of page ranges is limited to %1."},
    {CommonText::printIntoFile, u"Print into File"},
    {CommonText::help, u"&Help"},
    {CommonText::copies, u"C&opies:"},
    {CommonText::wrongWholeNumber, u"Please enter a whole number from %1 to %2."},
    {CommonText::noPrinter, u"No printer is installed."},
    {CommonText::printer, u"P&rinter:"},
    {CommonText::print, u"Print"},
    {CommonText::color, u"&Color"},
    {CommonText::blackAndWhite, u"&Black and white"},
    {CommonText::printerSetup, u"Printer Setup"},
    {CommonText::portrait, u"Por&trait"},
    {CommonText::landscape, u"&Landscape"},
    {CommonText::paper, u"Pa&per:"},
    {CommonText::orientation, u"Orientation"},
};

}  // namespace

TextView builtInText(CommonText id) {
  return std::ranges::find(kEnglishTexts, id, &BuiltInText::id)->text;
}

Text fillPlaces(TextView pattern, std::initializer_list<TextView> values) {
  Text text;
  for (std::size_t at = 0; at < pattern.size(); ++at) {
    const bool isPlace = pattern[at] == u'%' && at + 1 < pattern.size();
    const std::size_t value = isPlace ? pattern[at + 1] - u'1' : values.size();
    if (value < values.size()) {
      text += values.begin()[value];
      ++at;
    } else {
      text += pattern[at];
    }
  }
  return text;
}

}  // namespace controls
