#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/core/fields.h"

namespace foundation {

// What an application writes around the objects of its archives. Signs and date end with a line
// feed; the date is one as in "08.09.2015".
struct ArchiveTexts {
  std::string startSign;
  std::string versionName;  // at most 30 characters
  std::string versionDate;
  std::string endSign;

  std::string versionRecord() const;
};

// A named set of objects in an archive.
struct InternalFile {
  std::size_t size() const;

  std::string name;
  std::vector<std::string_view> pieces;  // header line, object data, end line
  std::string_view objectData;           // when it was read
};

// An archive taken apart: start sign and version record, then either a table (FAT) of internal
// files and these, or a number of objects and one unnamed set of them; at last an end sign.
// All views point into the bytes of the file.
struct ArchiveImage {
  std::int32_t versionDate = 0;  // see Archive::encodeVersionDate
  bool hasTable = false;
  std::vector<InternalFile> files;
  std::string_view objectData;  // without a table
};

bool hasStartSign(std::string_view bytes, const ArchiveTexts& texts);

// For bytes with the start sign. A table that does not fit them ends the loading of `archive`.
ArchiveImage readImage(std::string_view bytes, const ArchiveTexts& texts, const Archive& archive);

std::int32_t versionDateCode(std::string_view date);

// The lines around the object data of an internal file.
std::string internalFileHeader(std::string_view name, std::size_t objectCount);
std::string internalFileEnd(std::string_view name);

// What stands before the objects of an archive without internal files.
std::string headWithCount(const ArchiveTexts& texts, std::size_t objectCount);

// What stands before the internal files of an archive, and behind them: the FAT and the end sign.
std::string headWithTable(const ArchiveTexts& texts, const std::vector<InternalFile>& files);
std::string writeFAT(const ArchiveTexts& texts, const std::vector<InternalFile>& files);

}  // namespace foundation
