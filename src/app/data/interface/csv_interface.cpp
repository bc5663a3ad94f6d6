/*
 * Keeps a definition together with the form of its data file, so that a file can be written back
 * the way it was read. open() settles the module name first, because that name chooses both the
 * definition file and the dialect. readRecords stores the form, encoding and byte order mark that
 * writeRecords uses later. Contents that openDataFile has read wait in opened_ until readRecords
 * takes them or the data file name changes.
 */
#include "app/data/interface/csv_interface.h"

#include <algorithm>
#include <utility>

#include "app/base/files/file_access.h"
#include "app/base/files/file_tools.h"
#include "app/base/texts/path_text.h"
#include "app/data/interface/definition_text.h"

namespace app {
namespace {

// For callers to whom a file that can't be read is like none.
Text readTextIfPossible(TextView name) {
  try {
    return readWholeFile(name).text;
  } catch (const FileError&) {
  } catch (const DownloadError&) {
  }
  return {};
}

// Old programs put one behind the last line.
WholeFile withoutEndMark(WholeFile file) {
  if (file.text.ends_with(u'\x1A')) file.text.pop_back();
  return file;
}

}  // namespace

// Gives the tables of main data and relations from the start, before anything is read.
GqCSVInterface::GqCSVInterface() { takeDefinition({}); }

void GqCSVInterface::init(TextView moduleName) { moduleName_ = moduleName; }

Text GqCSVInterface::getDefinitionFileName() const {
  Text name = moduleName_ + u".ifd";
  // A web address or an absolute name ignores the directory. Otherwise "defs" and "MSP4CSV" give
  // "defs/MSP4CSV.ifd".
  if (KlBATool::isValidURL(name) || directory_.empty() || !KlBATool::isPathRelative(name))
    return name;
  const bool endsInSlash = directory_.ends_with(u'/') || directory_.ends_with(u'\\');
  return directory_ + (endsInSlash ? u"" : u"/") + name;
}

void GqCSVInterface::open() {
  if (moduleName_.empty()) moduleName_ = u"MSP4CSV";
  if (takesDialectFromDataFile_) takeDialectFromDataFile();
  if (readsDefinitionFile_) readDefinitionFile();
}

// The name comes from outside, so it can't lead out of the directory of the definitions.
void GqCSVInterface::takeDialectFromDataFile() {
  // A data file that can't be read, or has no header, leaves the module name as it was.
  const Text text = readTextIfPossible(dataFileName_);
  const std::optional<CsvHeader> header = parseHeader(GqCSVLineParser(text).peekLine());
  if (header && header->program.find_first_of(u"/\\:") == Text::npos) moduleName_ = header->program;
}

void GqCSVInterface::readDefinitionFile() {
  const Text contents = readTextIfPossible(getDefinitionFileName());
  if (contents.empty()) throw DefinitionError(u"The file is missing or empty.");
  // The text is parsed completely before the member changes, so an error in it leaves the former
  // tables.
  takeDefinition(readDefinitionOfFile(contents));
}

void GqCSVInterface::readDefinitionFromText(TextView text) {
  Definition definition = readDefinitionOfFile(text);
  // A text without tables doesn't stand in for the definition file, so open() still reads that.
  // The count has to come before takeDefinition, which adds two tables.
  readsDefinitionFile_ = definition.getNoOfTables() == 0;
  takeDefinition(std::move(definition));
}

void GqCSVInterface::takeDefinition(Definition definition) {
  definition_ = std::move(definition);
  definition_.createTableAt(static_cast<int>(TableKind::mainData));
  definition_.createTableAt(static_cast<int>(TableKind::relation));
}

void GqCSVInterface::writeDefinitionFile(KlBAStdioTextFile& file, TextView name) const {
  // The former contents are read first, so that their other sections go into the new file.
  WholeFile contents = readWholeFileIfThere(name);
  contents.text = withDefinition(contents.text, definition_);
  writeWholeFile(file, name, std::move(contents));
}

char16_t GqCSVInterface::getSeparator() const {
  return form_.separator != 0 ? form_.separator : defaultSeparator();
}

void GqCSVInterface::setDataFileName(TextView name) {
  // The same name keeps contents that are already waiting; another name drops them, as they belong
  // to the former file.
  if (name == dataFileName_) return;
  dataFileName_ = name;
  opened_.reset();
}

void GqCSVInterface::openDataFile(TextView name) {
  WholeFile file = withoutEndMark(readWholeFile(name));
  const std::optional<Text> refusal =
      reasonToRefuse(file.text, definition_, dialectOf(moduleName_), defaultSeparator());
  // Thrown before any member changes, so the former data file stays in use.
  if (refusal) throw FileError(toPath(name), toUtf8(*refusal));
  setDataFileName(name);
  // Has to follow setDataFileName, which drops waiting contents when the name changes.
  opened_ = std::move(file);
}

GqCSVInterface::ReadFile GqCSVInterface::readRecords(
    const std::function<void(const DataLine&)>& take) {
  if (!opened_ && !dataFileName_.empty())
    opened_ = withoutEndMark(readWholeFileIfThere(dataFileName_));
  // Takes the waiting contents away, so a further call reads the file again.
  const WholeFile file = std::exchange(opened_, std::nullopt).value_or(WholeFile());
  const Dialect dialect = dialectOf(moduleName_);
  const std::optional<ReadData> read =
      readDataText(file.text, definition_, dialect, defaultSeparator(), take);
  // Without a recognised form, the form and encoding of the last file read remain for writing.
  if (!read) return {};
  form_ = read->form;
  encoding_ = file.encoding;
  hasByteOrderMark_ = file.hasByteOrderMark;
  return {{read->isCutOff, read->missingHeading, file.strayLine},
          std::make_unique<const FormerText>(toUtf8(file.text), form_, definition_, dialect,
                                             defaultSeparator())};
}

// Lets records read through one interface be written through another in the same form. Names,
// definition and the separator that was set stay this object's own.
void GqCSVInterface::takeFormOfFile(const GqCSVInterface& other) {
  form_ = other.form_;
  decimalMarks_ = other.decimalMarks_;
  encoding_ = other.encoding_;
  hasByteOrderMark_ = other.hasByteOrderMark_;
}

void GqCSVInterface::writeRecords(DataTextWriter::Start start,
                                  const std::function<void(DataTextWriter&)>& write) const {
  // The text is complete before the file is touched, so an exception from `write` leaves the old
  // file alone.
  const Text text =
      writeDataText(definition_, form_, dialectOf(moduleName_), defaultSeparator(), start, write);
  KlBAStdioTextFile file;
  writeWholeFile(file, dataFileName_, {text, encoding_, hasByteOrderMark_});
  file.close();
}

}  // namespace app
