#include "app/data/interface/csv_interface.h"

#include "app/base/files/file_tools.h"
#include "app/base/files/text_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/resource_text.h"
#include "app/data/interface/definition_text.h"

namespace app {
namespace {

struct WholeFile {
  Text text;
  Encoding encoding = Encoding::ansi;
  bool hasByteOrderMark = false;
};

// Empty when there is no such file.
WholeFile readWholeFile(TextView name) {
  if (name.empty()) return {};
  KlBAStdioTextFile file;
  try {
    file.open(name, KlBAStdioTextFile::Mode::read);
  } catch (const FileError& error) {
    if (error.cause() == FileError::Cause::notFound) return {};
    throw;
  }
  const bool hasMark = file.seek(0, KlBATextFileBase::Origin::current) > 0;
  return {file.readRest(), file.getEncoding(), hasMark};
}

// For callers to whom a file that can't be read is like none.
Text readTextIfPossible(TextView name) {
  try {
    return readWholeFile(name).text;
  } catch (const FileError&) {
  } catch (const DownloadError&) {
  }
  return {};
}

std::string bytesOf(const WholeFile& contents) {
  const bool marksItself = contents.encoding == Encoding::utf8 && contents.hasByteOrderMark;
  return (marksItself ? encodeText(u"\uFEFF", Encoding::utf8) : std::string()) +
         encodeText(contents.text, contents.encoding);
}

// UTF-16 holds every text, and gets its mark from the file.
void widenEncodingIfNeeded(WholeFile& contents) {
  while (contents.encoding != Encoding::unicode && decodeText(bytesOf(contents)) != contents.text) {
    contents.encoding = contents.encoding == Encoding::utf8 ? Encoding::unicode : Encoding::utf8;
    contents.hasByteOrderMark = true;
  }
}

void writeWholeFile(TextView name, WholeFile contents) {
  widenEncodingIfNeeded(contents);
  KlBAStdioTextFile file;
  file.open(name, KlBAStdioTextFile::Mode::write, contents.encoding);
  contents.encoding = file.getEncoding();  // the name may ask for another
  file.writeBytes(bytesOf(contents));
  file.close();
}

}  // namespace

GqCSVInterface::GqCSVInterface() { takeDefinition({}); }

void GqCSVInterface::init(TextView moduleName) { moduleName_ = moduleName; }

Text GqCSVInterface::getDefinitionFileName() const {
  Text name = moduleName_ + u".ifd";
  if (KlBATool::isValidURL(name) || directory_.empty() || !KlBATool::isPathRelative(name))
    return name;
  const bool endsInSlash = directory_.ends_with(u'/') || directory_.ends_with(u'\\');
  return directory_ + (endsInSlash ? u"" : u"/") + name;
}

bool GqCSVInterface::open() {
  if (moduleName_.empty()) moduleName_ = u"MSP4CSV";
  if (takesDialectFromDataFile_) takeDialectFromDataFile();
  return !readsDefinitionFile_ || readDefinitionFile();
}

// The name comes from outside, so it can't lead out of the directory of the definitions.
void GqCSVInterface::takeDialectFromDataFile() {
  const Text text = readTextIfPossible(dataFileName_);
  const std::optional<CsvHeader> header = parseHeader(GqCSVLineParser(text).peekLine());
  if (header && header->program.find_first_of(u"/\\:") == Text::npos) moduleName_ = header->program;
}

bool GqCSVInterface::readDefinitionFile() {
  const Text contents = readTextIfPossible(getDefinitionFileName());
  if (contents.empty()) return false;
  std::optional<Definition> definition = readDefinitionOfFile(contents);
  if (!definition) {
    KlBAMessenger::showError(
        formatText(u"File does not contain a definition section: %s", {getDefinitionFileName()}),
        u"Internal Error");
    return false;
  }
  takeDefinition(std::move(*definition));
  return true;
}

bool GqCSVInterface::readDefinitionFromText(TextView text) {
  std::optional<Definition> definition = readGeneratedDefinition(text);
  if (!definition) return false;
  readsDefinitionFile_ = definition->getNoOfTables() == 0;
  takeDefinition(std::move(*definition));
  return true;
}

void GqCSVInterface::takeDefinition(Definition definition) {
  definition_ = std::move(definition);
  definition_.createTableAt(static_cast<int>(TableKind::mainData));
  definition_.createTableAt(static_cast<int>(TableKind::relation));
}

bool GqCSVInterface::writeDefinitionFile(TextView path) const {
  const Text name = path.empty() ? getDefinitionFileName() : Text(path);
  try {
    writeWholeFile(name,
                   {withDefinition(readWholeFile(name).text, definition_), Encoding::unicode});
    return true;
  } catch (const FileError&) {
  } catch (const DownloadError&) {
  }
  KlBAMessenger::showError(u"Error writing definition. File readonly or disk full?",
                           u"Braxtor Rylix - Internal error");
  return false;
}

char16_t GqCSVInterface::getSeparator() const {
  return form_.separator != 0 ? form_.separator : defaultSeparator();
}

void GqCSVInterface::readRecords(const std::function<void(const DataLine&)>& take) {
  const WholeFile file = readWholeFile(dataFileName_);
  const std::optional<DataFileForm> form =
      readDataText(file.text, definition_, dialectOf(moduleName_), defaultSeparator(), take);
  if (!form) return;
  form_ = *form;
  encoding_ = file.encoding;
  hasByteOrderMark_ = file.hasByteOrderMark;
}

void GqCSVInterface::takeFormOfFile(const GqCSVInterface& other) {
  form_ = other.form_;
  encoding_ = other.encoding_;
  hasByteOrderMark_ = other.hasByteOrderMark_;
}

void GqCSVInterface::writeRecords(const std::vector<int>& tablesWithRecords,
                                  const std::function<void(DataTextWriter&)>& write) const {
  DataTextWriter writer(definition_, form_, defaultSeparator(), tablesWithRecords);
  write(writer);
  writeWholeFile(dataFileName_, {writer.text(), encoding_, hasByteOrderMark_});
}

}  // namespace app
