#pragma once

#include <initializer_list>

#include "platform/ui/controls/input.h"

namespace controls {

// What message boxes say, and the dialogs for files and printers. The numbers are those by which
// the application knows the texts; see Desktop::supplyText.
enum class CommonText {
  ok = 2301,
  cancel,
  close,
  apply = 2318,

  message = 2060,
  question,
  yes,
  no,

  openTitle,
  saveTitle,
  openFile,
  saveFile,
  folder,
  files,
  fileName,
  fileType,
  allFiles,
  fileNameMissing,
  fileOutside,
  fileNotFound,
  fileExists,
  fileNotWritable,
  noFolder,

  ownSheet,
  colors,
  printRange,
  allPages,
  currentPage,
  selection,
  pages,
  pageNumbers,
  wrongPages,
  tooManyRanges,
  printIntoFile,
  help,
  copies,
  wrongWholeNumber,
  fileNameTooLong,

  noPrinter = 2411,
  printer = 2504,
  print = 2506,
  color = 2523,
  blackAndWhite = 2525,
  printerSetup = 2536,
  portrait,
  landscape,
  paper,
  orientation,
};

TextView builtInText(CommonText id);

// The places "%1", "%2" and so on are filled with the values.
Text fillPlaces(TextView pattern, std::initializer_list<TextView> values);

}  // namespace controls
