/*
 * Holds the built-in wording of the message boxes and common dialogs, each text with the number by
 * which an application replaces it. The dialogs pass an entry to Desktop::textOf and put names or
 * numbers into its places with fillPlaces. The entries are constants, so they need no setting up
 * before use.
 */
#pragma once

#include <initializer_list>

#include "platform/ui/controls/input.h"

namespace controls {

// A text that the application may replace, by its number.
struct SuppliedText {
  // Two entries with the same number could not be replaced separately.
  int number;
  // Only a view: the characters must live as long as the entry, as literals do.
  TextView builtIn;
};

// What message boxes say, and the dialogs for files and printers; see Desktop::supplyText.
struct CommonText {
  static constexpr SuppliedText ok{2301, u"OK"};
  static constexpr SuppliedText cancel{2302, u"Cancel"};
  static constexpr SuppliedText close{2303, u"Close"};
  // "&" stands before the letter that reaches the control with Alt. If controls in one window
  // share a letter, TopWindow::keyDown only moves the focus among them, so letters within a dialog
  // should differ.
  static constexpr SuppliedText apply{2318, u"&Apply"};

  static constexpr SuppliedText message{2060, u"Message"};
  static constexpr SuppliedText question{2061, u"Question"};
  static constexpr SuppliedText yes{2062, u"&Yes"};
  static constexpr SuppliedText no{2063, u"&No"};

  static constexpr SuppliedText openTitle{2064, u"Open"};
  static constexpr SuppliedText saveTitle{2065, u"Save As"};
  static constexpr SuppliedText openFile{2066, u"&Open"};
  static constexpr SuppliedText saveFile{2067, u"&Save"};
  // Has no letter, as its row only shows where the user is.
  static constexpr SuppliedText folder{2068, u"Folder:"};
  static constexpr SuppliedText files{2069, u"&Files:"};
  static constexpr SuppliedText fileName{2070, u"File &name:"};
  static constexpr SuppliedText fileType{2071, u"File &type:"};
  static constexpr SuppliedText allFiles{2072, u"All files"};
  static constexpr SuppliedText fileNameMissing{2073, u"Please enter the name of a file."};
  // Also the answer to a backslash or control character in the name, since OfferedFolder::resolve
  // returns nothing for these either.
  static constexpr SuppliedText fileOutside{2074,
                                            u"Only the files within this folder can be chosen."};
  // The place takes the file name without its folders.
  static constexpr SuppliedText fileNotFound{2075, u"\"%1\" was not found."};
  static constexpr SuppliedText fileExists{2076, u"\"%1\" exists already. Replace it?"};
  static constexpr SuppliedText fileNotWritable{2077, u"\"%1\" can't be written there."};
  static constexpr SuppliedText noFolder{2078, u"This application offers no folder for files."};

  static constexpr SuppliedText ownSheet{2079, u"Sheet of the printer"};
  static constexpr SuppliedText colors{2080, u"Colors"};
  static constexpr SuppliedText printRange{2081, u"Print range"};
  // These letters have to differ from those of the printer, paper, orientation and color entries
  // too, which appear in the same dialog.
  static constexpr SuppliedText allPages{2082, u"&All"};
  static constexpr SuppliedText currentPage{2083, u"C&urrent page"};
  static constexpr SuppliedText selection{2084, u"&Selection"};
  static constexpr SuppliedText pages{2085, u"Pa&ges"};
  static constexpr SuppliedText pageNumbers{2086, u"Page numbers"};
  // The place takes the page count, so for 12 pages it reads "from 1 to 12".
  static constexpr SuppliedText wrongPages{2087,
                                           u"Please enter pages from 1 to %1, such as \"1-3\"."};
  static constexpr SuppliedText tooManyRanges{2088, u"The number of page ranges is limited to %1."};
  static constexpr SuppliedText printIntoFile{2089, u"Print into File"};
  static constexpr SuppliedText help{2090, u"&Help"};
  static constexpr SuppliedText copies{2091, u"C&opies:"};
  // A replacement may put "%2" before "%1", since fillPlaces goes by the digit and not by the
  // order.
  static constexpr SuppliedText wrongWholeNumber{2092,
                                                 u"Please enter a whole number from %1 to %2."};
  static constexpr SuppliedText fileNameTooLong{2093, u"The name of the file is too long."};
  // Said only if the name had another extension, as when "report.v2" becomes "report.v2.pdf"; a
  // plain "report" gets its extension silently.
  static constexpr SuppliedText endingAdded{2094, u"By its type, the file will be called \"%1\"."};

  static constexpr SuppliedText noPrinter{2411, u"No printer is installed."};
  static constexpr SuppliedText printer{2504, u"P&rinter:"};
  // Both the title of the print dialog and the text of its OK button.
  static constexpr SuppliedText print{2506, u"Print"};
  static constexpr SuppliedText color{2523, u"&Color"};
  static constexpr SuppliedText blackAndWhite{2525, u"&Black and white"};
  static constexpr SuppliedText printerSetup{2536, u"Printer Setup"};
  static constexpr SuppliedText portrait{2537, u"Por&trait"};
  static constexpr SuppliedText landscape{2538, u"&Landscape"};
  static constexpr SuppliedText paper{2539, u"Pa&per:"};
  static constexpr SuppliedText orientation{2540, u"Orientation"};
};

// The places "%1", "%2" and so on are filled with the values.
Text fillPlaces(TextView pattern, std::initializer_list<TextView> values);

}  // namespace controls
