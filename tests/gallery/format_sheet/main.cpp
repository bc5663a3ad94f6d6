// Draws what formats can do into two pictures.

#include <exception>
#include <iostream>

#include "tests/gallery/format_sheet/sheet.h"

// The try block covers the whole body, so a failure in either picture prints its message and ends
// with 1; a wrong argument count gives 2.
int main(int argc, char** argv) try {
  if (argc != 2) {
    std::cerr << "usage: format_sheet FOLDER\n";
    return 2;
  }
  const std::filesystem::path folder = argv[1];
  format_sheet::drawShapesAndFields(folder / "format_sheet.png");
  format_sheet::drawTable(folder / "format_table.png");
  return 0;
} catch (const std::exception& error) {
  std::cerr << "format_sheet: " << error.what() << '\n';
  return 1;
}
