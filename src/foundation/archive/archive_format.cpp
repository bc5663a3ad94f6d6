/*
 * Takes the bytes of an archive apart and builds the lines that stand around its objects. Reading
 * leads from readImage() over readFAT() to internalFileAt() and yields views, so the bytes must
 * outlive the image. Writing relies on positions computed beforehand: headWithTable() and
 * writeFAT() both add up file sizes from headSize(), so they need the same texts and files, and
 * the caller must write head, files and table in that order.
 */
#include "foundation/archive/archive_format.h"

#include <algorithm>
#include <utility>

#include "foundation/archive/codec.h"

namespace foundation {
namespace {

constexpr std::size_t versionDateColumn = 30;
constexpr std::string_view tableTitle = "FAT:";

// Blanks stand for the digits that the number lacks: the line has the same length for all.
std::string lineWithNumber(std::string_view before, std::size_t number, std::string_view behind,
                           std::size_t digits) {
  const std::string written = std::to_string(number);
  std::string line(before);
  line.append(written).append(behind).append(digits - std::min(digits, written.size()), ' ');
  return line += '\n';
}

// Takes 27 bytes for each position of up to 12 digits, so headSize() can measure the line with 0
// before the true position is known.
std::string tablePositionLine(std::size_t position) {
  return lineWithNumber("FAT position: ", position, "", 12);
}

std::size_t headSize(const ArchiveTexts& texts) {
  return texts.startSign.size() + texts.versionRecord().size() + tablePositionLine(0).size();
}

// Takes what stands before the next sign off the text, the sign included.
std::string_view takePart(std::string_view& text, char end) {
  const std::string_view part = text.substr(0, text.find(end));
  // Without the sign the whole text is taken and an empty one is left, which ends the loop in
  // readFAT().
  text.remove_prefix(std::min(text.size(), part.size() + 1));
  return part;
}

// An internal file ends at its end line; without one there is nothing to read.
InternalFile internalFileAt(std::string_view bytes, std::string_view name) {
  const std::string end = internalFileEnd(name);
  // The end line starts with a line feed of its own, which therefore does not count as object
  // data.
  const std::size_t dataEnd = bytes.find(end);
  if (dataEnd == bytes.npos) return {};
  std::string_view data = bytes.substr(0, dataEnd);
  takePart(data, '\n');
  return {std::string(name), {bytes.substr(0, dataEnd + end.size())}, data};
}

std::vector<InternalFile> readFAT(std::string_view bytes, std::size_t position,
                                  std::string_view endSign, const Archive& archive) {
  // A position beyond the bytes gives an empty table, which then fails at the title.
  std::string_view table = bytes.substr(std::min(position, bytes.size()));
  if (takePart(table, '\n') != tableTitle) archive.corrupted();
  const std::string_view lastLine = takePart(endSign, '\n');

  std::vector<InternalFile> files;
  while (!table.empty()) {
    std::string_view line = takePart(table, '\n');
    if (line == lastLine) break;
    const std::string_view name = takePart(line, ',');
    // An entry `A,95` stands for the file A from byte 95 of the archive.
    const auto start = std::min(static_cast<std::size_t>(toNumber(line)), bytes.size());
    InternalFile file = internalFileAt(bytes.substr(start), name);
    if (!file.pieces.empty()) files.push_back(std::move(file));
  }
  return files;
}

}  // namespace

std::size_t InternalFile::size() const {
  std::size_t size = 0;
  for (const std::string_view piece : pieces) size += piece.size();
  return size;
}

std::string ArchiveTexts::versionRecord() const {
  std::string record = versionName;
  // Pads a shorter name and cuts a longer one, so that the date starts at column 30, where
  // readImage() looks for it.
  record.resize(versionDateColumn, ' ');
  return record += versionDate;
}

std::int32_t versionDateCode(std::string_view date) {
  int parts[3];
  for (int& part : parts) {
    // "08.09.2015" gives 8, 9 and 2015.
    part = static_cast<int>(std::clamp<std::int64_t>(toNumber(takePart(date, '.')), 0, 9999));
  }
  return Archive::encodeVersionDate(parts[0], parts[1], parts[2]);
}

bool hasStartSign(std::string_view bytes, const ArchiveTexts& texts) {
  std::string_view sign = texts.startSign;
  // Compares first lines only, so more bytes may follow the sign.
  return takePart(bytes, '\n') == takePart(sign, '\n');
}

ArchiveImage readImage(std::string_view bytes, const ArchiveTexts& texts, const Archive& archive) {
  std::string_view rest = bytes;
  takePart(rest, '\n');  // the start sign
  const std::string_view version = takePart(rest, '\n');
  std::string_view third = takePart(rest, '\n');

  ArchiveImage image;
  image.versionDate = versionDateCode(version.substr(std::min(versionDateColumn, version.size())));
  image.hasTable = third.find("FAT") != third.npos;
  if (image.hasTable) {
    takePart(third, ':');
    const auto position = static_cast<std::size_t>(toNumber(third));
    // Positions count from the start of the archive, so this needs all the bytes and not `rest`.
    image.files = readFAT(bytes, position, texts.endSign, archive);
  } else {
    if (rest.ends_with(texts.endSign)) rest.remove_suffix(texts.endSign.size());
    image.objectData = rest;
  }
  return image;
}

std::string internalFileHeader(std::string_view name, std::size_t objectCount) {
  return lineWithNumber("--- Internal file \"" + std::string(name) + "\", no. of objects: ",
                        objectCount, ". ---", 11);
}

std::string internalFileEnd(std::string_view name) {
  return "\n--- End of internal file \"" + std::string(name) + "\". ---\n";
}

std::string headWithCount(const ArchiveTexts& texts, std::size_t objectCount) {
  return texts.startSign + texts.versionRecord() + lineWithNumber("", objectCount, "", 12);
}

std::string headWithTable(const ArchiveTexts& texts, const std::vector<InternalFile>& files) {
  // With a head of 90 bytes and files of 200 and 300, the table starts at 590, and writeFAT()
  // lists 90 and 290.
  std::size_t position = headSize(texts);
  for (const InternalFile& file : files) position += file.size();
  return texts.startSign + texts.versionRecord() + tablePositionLine(position);
}

std::string writeFAT(const ArchiveTexts& texts, const std::vector<InternalFile>& files) {
  std::string end(tableTitle);
  end += '\n';
  std::size_t position = headSize(texts);
  for (const InternalFile& file : files) {
    end += file.name + ',' + std::to_string(position) + '\n';
    position += file.size();
  }
  return end + texts.endSign;
}

}  // namespace foundation
