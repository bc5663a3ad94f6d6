#pragma once

#include "app/base/files/whole_file.h"
#include "app/data/decimal_marks.h"
#include "app/data/interface/data_file.h"

namespace app {

struct FileDamage {
  bool isCutOff = false;
  Text missingHeading = {};  // of the links, in a file of sections
  int strayLine = 0;         // the first with bytes that are no UTF-8, in a file of UTF-8
};

// A definition and the two files that belong to it: the one that it is read from, and the data
// file.
class GqCSVInterface {
 public:
  GqCSVInterface();

  // The name is that of the definition file, without ".ifd", and chooses the dialect.
  void init(TextView moduleName);
  const Text& getModuleName() const { return moduleName_; }
  void setDefinitionDirectory(TextView directory) { directory_ = directory; }
  Text getDefinitionFileName() const;
  void setDataFileName(TextView name);
  const Text& getDataFileName() const { return dataFileName_; }
  // While this is on, as it is at first, the header of the data file names the module.
  void setTakesDialectFromDataFile(bool on) { takesDialectFromDataFile_ = on; }

  Definition& definition() { return definition_; }

  // Reads the definition file, unless a text has given the definition. Both throw DefinitionError,
  // and then leave the tables alone; after both there are the tables 0 and 1.
  void open();
  void readDefinitionFromText(TextView text);
  void deleteAllTables() { definition_ = {}; }
  // Into a file whose other sections stay. It appears when the caller closes it. Throws what
  // text_file.h throws.
  void writeDefinitionFile(KlBAStdioTextFile& file, TextView name) const;

  // The one that the first line of the data file has chosen, else the one that is set, else that of
  // the definition's text.
  char16_t getSeparator() const;
  void setSeparator(char16_t separator) { separator_ = separator; }  // 0 for none

  // Reads the data file, whose records come with the next `readRecords`. Throws what text_file.h
  // throws, also for what is no data file: then the former one stays.
  void openDataFile(TextView name);
  // Both throw what text_file.h throws. A file that doesn't exist has no records. Written, it has
  // the form and the encoding of the last one read, as far as these can hold the records; a new one
  // is UTF-8. `write` may be called more than once.
  struct ReadFile {
    FileDamage damage;
    std::unique_ptr<const FormerText> text;  // null for one without any line
  };
  ReadFile readRecords(const std::function<void(const DataLine&)>& take);
  void writeRecords(DataTextWriter::Start start,
                    const std::function<void(DataTextWriter&)>& write) const;
  void takeFormOfFile(const GqCSVInterface& other);
  const CsvRow& getTitles() const { return form_.titles; }  // of that file's columns
  // Of that file, until its records go.
  const DecimalMarks& decimalMarks() const { return decimalMarks_; }
  void setDecimalMarks(DecimalMarks marks) { decimalMarks_ = std::move(marks); }

 private:
  char16_t defaultSeparator() const { return separator_ != 0 ? separator_ : definition_.separator; }
  void takeDialectFromDataFile();
  void readDefinitionFile();
  void takeDefinition(Definition definition);

  Definition definition_;
  Text moduleName_;
  Text directory_;
  Text dataFileName_;
  char16_t separator_ = 0;
  bool takesDialectFromDataFile_ = true;
  bool readsDefinitionFile_ = true;

  std::optional<WholeFile> opened_;
  DataFileForm form_;
  DecimalMarks decimalMarks_;
  Encoding encoding_ = Encoding::utf8;
  bool hasByteOrderMark_ = false;
};

}  // namespace app
