/*
 * Reads and writes the generated grammar, in which the first value of a row is a code that tells
 * what the row is about. GeneratedReader takes row after row and fills a definition;
 * GeneratedWriter turns one back into rows. Keys, roles and qualifiers are checked against the
 * fields read so far, so the rows of fields have to come first, and the writer keeps to that
 * order. Both classes work from roleLines(), which makes them agree on the column of a role.
 */
#include <algorithm>
#include <utility>

#include "app/data/interface/csv.h"
#include "app/data/interface/definition_text.h"
#include "app/data/interface/type_code.h"

namespace app {
namespace {

// The first value of a line. Those of tables count up with the table's index.
struct LineCode {
  // With 99 tables the codes of fields run from 1 to 99 and end just before those of the roles;
  // names take 201 to 299 and keys 401 to 499. A higher kMostTables would make the ranges overlap.
  static constexpr int firstField = 1;
  static constexpr int identity = 100;
  static constexpr int structure = 101;
  static constexpr int relations = 102;
  static constexpr int dates = 103;
  static constexpr int durations = 104;
  static constexpr int specials = 105;
  static constexpr int qualifier = 106;
  static constexpr int firstTableName = 201;
  static constexpr int firstKey = 401;
};

// The columns of these two lines that hold no field.
constexpr std::size_t kTypeWordColumn = 1;
// Columns count from the code at 0, so this is the entry at index 4 of the roles, which is empty
// for that reason.
constexpr std::size_t kStructureCodeColumn = 5;

// A line that says which fields of table 0 have which roles: a role for each column behind the
// code.
struct RoleLine {
  int code;
  // Written above the line. A line break inside it must be followed by a semicolon, or the reader
  // would take the rest for a row.
  TextView comment;
  std::vector<std::optional<PseudoField>> roles;
};

const std::vector<RoleLine>& roleLines() {
  using enum PseudoField;
  // Built at the first call and never destroyed, so it can still be used while the program shuts
  // down.
  static const auto& lines = *new std::vector<RoleLine>{
      {LineCode::identity,
       u"[100: IF_ID1, IF_ID2, IF_DES, IF_ID3, IF_ID4]",
       {id, title, description, secondId, thirdId}},
      {LineCode::structure,
       u"[101: STRUCTURE TYPE, IF_SC1, IF_SC2, IF_SC3, STRUCTURE CODE, IF_WBS]",
       {std::nullopt, structureCode, level, thirdStructureField, std::nullopt, wbs}},
      {LineCode::relations,
       u"[102: RELATION TYPE, IF_RL1, IF_RL2, IF_RL3, IF_RL4 ,IF_RL5, IF_RL6, IF_RL7, IF_RL8, "
       u"IF_RL9\n;                    (PRED,   SUCC,   TYPE,   DURATION, ..PRED2, SUCC2,..)",
       {std::nullopt, predecessor, successor, linkType, lag, fifthRelationField, secondPredecessor,
        secondSuccessor, thirdPredecessor, thirdSuccessor}},
      {LineCode::dates,
       u"[103: IF_ST1, IF_ST2, IF_FI1, IF_FI2]",
       {start, secondStart, finish, secondFinish}},
      {LineCode::durations,
       u"[104: IF_DUR, IF_TFL, IF_TYP, IF_CPL, IF_FFL]",
       {duration, totalFloat, activityType, completion, freeFloat}},
      {LineCode::specials,
       u"[105: IF_SUM, IF_GRP, IF_SP1, IF_SP2, IF_SP3]",
       {summary, group, firstSpecial, secondSpecial, siblingOrder}},
  };
  return lines;
}

// Behind the only key of a table that may have more.
constexpr TextView kSeveralKeys = u"SEVERAL";

// findTypeWord takes the first mark it finds anywhere in the text, so the order counts, and a new
// mark must not occur in the other words.
constexpr TypeWord<RelationType> kRelationWords[] = {
    {u"SU", RelationType::successorList, u"SUCCESSOR_LIST"},
    {u"PR", RelationType::predecessorList, u"PREDECESSOR_LIST"},
    {u"PA", RelationType::pairs, u"PAIR"},
    {u"NO", RelationType::none, u"NO_RELATION"},
};

// The last word stands for all other values too.
template <class Value, std::size_t count>
Text wordOf(const TypeWord<Value> (&words)[count], Value value) {
  // The search leaves out the last word. When it fails, it returns the end of its range, and that
  // is the last word.
  return Text(std::ranges::find(words, words + count - 1, value, &TypeWord<Value>::value)->word);
}

class GeneratedReader {
 public:
  explicit GeneratedReader(Definition& definition) : definition_(definition) {}

  // False for a line that makes the definition faulty.
  bool readLine(GqCSVLineParser& parser) {
    parser.readRow(definition_.separator, row_);
    // The code 203 is the name of table 2, as 203 − 201 = 2. An unknown code, or the −1 of an
    // empty first value, matches nothing below and the row is skipped.
    const int code = number(0);
    const auto tableFrom = [&](int firstCode) {
      const bool inRange = code >= firstCode && code < firstCode + Definition::kMostTables;
      return inRange ? std::optional(code - firstCode) : std::nullopt;
    };
    if (const auto table = tableFrom(LineCode::firstField)) return readField(*table);
    if (const auto table = tableFrom(LineCode::firstTableName)) return readTableName(*table);
    if (const auto table = tableFrom(LineCode::firstKey)) readKey(*table);
    if (code == LineCode::qualifier) definition_.createTableAt(0).setQualifier(text(1), number(2));
    for (const RoleLine& line : roleLines()) {
      if (line.code == code) readRoles(line);
    }
    return true;
  }

 private:
  TextView text(std::size_t column) const {
    return column < row_.size() ? TextView(row_[column]) : TextView();
  }
  // An empty or absent column gives −1 and not 0, because 0 is a valid id.
  int number(std::size_t column) const { return text(column).empty() ? -1 : toInt(text(column)); }

  // Name, id, type, perhaps an extra text, flags and description. The flags may also stand in the
  // place of the type.
  bool readField(int table) {
    const auto [name, alias] = splitCombination(text(1));
    GqDefinitionField field{.name = Text(name), .id = number(2), .alias = Text(alias)};
    // In a full row the type is in column 3, the flags in 4 and the description in 5. If column 4
    // doesn't look like flags, it is the extra text, and the other two move to 5 and 6.
    std::size_t description = 5;
    if (looksLikeFlags(text(3))) {
      setFlagsText(field, text(3));
    } else {
      parseTypeCode(field, text(3), Grammar::generated);
      if (!looksLikeFlags(text(4))) {
        field.extraText = text(4);
        ++description;
      }
      setFlagsText(field, text(description - 1));
    }
    field.description = text(description);
    // Null from createField, for a full table or an id that is taken or out of range, becomes
    // false and so an error for the whole definition.
    return definition_.createTableAt(table).createField(std::move(field));
  }

  bool readTableName(int index) {
    GqTableInfo& table = definition_.createTableAt(index);
    table.name = text(1);
    table.number = number(2) < 0 ? index : number(2);
    table.description = text(3);
    return table.number < kDataContainerIndexes;
  }

  // For table 0, these lines replace the key that the line of the identity has given.
  void readKey(int index) {
    // A key doesn't create its table; without earlier rows for that table it is ignored.
    GqTableInfo* const table = definition_.getTable(index);
    if (!table) return;
    // Done at the first such row alone. Without it the key would double: an identity line with the
    // ids 0 and 1, followed by two key rows for them, would give 0, 1, 0, 1.
    if (index == 0 && !std::exchange(sawMainKey_, true)) table->clearKeyFields();
    table->addKeyField(number(1));
    if (text(2) == kSeveralKeys) table->allowSeveralKeys(true);
  }

  void readRoles(const RoleLine& line) {
    GqTableInfo& main = definition_.createTableAt(0);
    if (line.code == LineCode::structure) {
      main.structureType =
          findTypeWord(kStructureWords, text(kTypeWordColumn)).value_or(main.structureType);
      main.structureCode = text(kStructureCodeColumn);
    } else if (line.code == LineCode::relations) {
      main.relationType =
          findTypeWord(kRelationWords, text(kTypeWordColumn)).value_or(main.relationType);
      // Relations other than lists need table 1, so its fields must have been read before this
      // line.
      if (!isList(main.relationType) && !definition_.getTable(1)) {
        main.relationType = RelationType::none;
      }
    }
    // The relation type has to be set by now, as tableOfRole depends on it.
    for (std::size_t i = 0; i < line.roles.size(); ++i) {
      if (!line.roles[i]) continue;
      const GqTableInfo* const table = tableOfRole(main, *line.roles[i]);
      const int id = number(i + 1);
      // setSlotField doesn't check the roles of links, so it is done here for both tables. An id
      // without a field clears the role.
      main.setSlotField(*line.roles[i], table && table->getFieldByID(id) ? id : kNoField);
    }
  }

  const GqTableInfo* tableOfRole(const GqTableInfo& main, PseudoField role) const {
    // In a list, predecessor and successor are fields of the main table that hold the whole list.
    // With pairs they are columns of table 1, as the other roles of links are in either case.
    const bool isListField = isList(main.relationType) &&
                             (role == PseudoField::predecessor || role == PseudoField::successor);
    return isRoleOfLinks(role) && !isListField ? definition_.getTable(1) : &main;
  }

  Definition& definition_;
  CsvRow row_;
  bool sawMainKey_ = false;
};

class GeneratedWriter {
 public:
  GeneratedWriter(const Definition& definition, TextView lineEnd)
      : definition_(definition), lineEnd_(lineEnd) {}

  Text write() {
    text_ =
        replaceAll(u"CSV;Generated;1.1;ANSI", u";", {&definition_.separator, 1}).append(lineEnd_);
    forEachTable(&GeneratedWriter::writeFields);

    const GqTableInfo none(0);
    const GqTableInfo& main = definition_.getTable(0) ? *definition_.getTable(0) : none;
    for (const RoleLine& line : roleLines()) writeRoles(main, line);
    writeComment(u" [106: User defined qualifiers]");
    for (const auto& [name, field] : main.qualifiers()) {
      writeRow({toText(LineCode::qualifier), name, toText(field)});
    }

    writeComment(u" [20n: tableNames]");
    forEachTable(&GeneratedWriter::writeTableName);
    writeComment(u" [40n: Identifier fields]");
    forEachTable(&GeneratedWriter::writeKey);
    // A member isn't moved by a plain return. The writer is empty afterwards, so it serves for one
    // call.
    return std::move(text_);
  }

 private:
  void forEachTable(void (GeneratedWriter::*write)(int, const GqTableInfo&)) {
    // The index goes along because codes count by it, while the table's number may differ from it.
    for (int index = 0; index < definition_.getNoOfTables(); ++index) {
      if (const GqTableInfo* const table = definition_.getTable(index))
        (this->*write)(index, *table);
    }
  }

  void writeComment(TextView comment) {
    text_ += replaceAll(Text(u";\n;").append(comment).append(u"\n"), u"\n", lineEnd_);
  }

  void writeRow(const CsvRow& row) {
    appendCsvRow(text_, row, definition_.separator);
    text_ += lineEnd_;
  }

  void writeFields(int index, const GqTableInfo& table) {
    const Text code = toText(LineCode::firstField + index);
    writeComment(u"[" + code + u": Table at index " + toText(index) + u"]");
    for (const GqDefinitionField& field : table.fields()) {
      // createField fills an empty alias with the name, so an alias equal to the name needn't be
      // written.
      CsvRow row = {
          code, field.alias == field.name ? field.name : joinCombination(field.name, field.alias),
          toText(field.id), typeCodeOf(field)};
      if (!field.extraText.empty()) row.push_back(field.extraText);
      row.push_back(getFlagsText(field));
      row.push_back(field.description);
      writeRow(row);
    }
  }

  void writeRoles(const GqTableInfo& main, const RoleLine& line) {
    CsvRow row = {toText(line.code)};
    for (const std::optional<PseudoField>& role : line.roles) {
      // The empty value keeps the later columns in place; the type word and the structure code are
      // put into such places below.
      row.push_back(role ? toText(main.getSlotFieldID(*role)) : Text());
    }
    if (line.code == LineCode::structure) {
      row[kTypeWordColumn] = wordOf(kStructureWords, main.structureType);
      row[kStructureCodeColumn] = main.structureCode;
    } else if (line.code == LineCode::relations) {
      row[kTypeWordColumn] = wordOf(kRelationWords, main.relationType);
    }
    writeComment(line.comment);
    writeRow(row);
  }

  void writeTableName(int index, const GqTableInfo& table) {
    // The reader would assume just these values for a table without this row.
    if (table.name.empty() && table.number == index && table.description.empty()) return;
    writeRow({toText(LineCode::firstTableName + index), table.name, toText(table.number),
              table.description});
  }

  void writeKey(int index, const GqTableInfo& table) {
    const std::vector<int> keys = table.getKeyFieldIDs();
    const Text code = toText(LineCode::firstKey + index);
    // Two key fields already imply that several are allowed, so the word is needed only below
    // that. A table without a key gets a row with kNoField to carry the word.
    if (table.allowsSeveralKeys() && keys.size() < 2) {
      writeRow({code, toText(keys.empty() ? kNoField : keys.front()), Text(kSeveralKeys)});
      return;
    }
    for (const int id : keys) writeRow({code, toText(id)});
  }

  const Definition& definition_;
  TextView lineEnd_;
  Text text_;
};

}  // namespace

Definition readGeneratedDefinition(TextView text) {
  GqCSVLineParser parser(text);
  const std::optional<CsvHeader> header = parseHeader(parser.readLine());
  if (!header) throw DefinitionError(u"It doesn't begin with \"CSV\".");

  Definition definition;
  // The reader splits rows by the separator of the definition, so it must be set before the first
  // row.
  definition.separator = header->separator;
  GeneratedReader reader(definition);
  while (!parser.atEnd()) {
    // Kept for the error message, as reading the row moves past it. Of a row with line breaks in
    // quotes, this is the first line.
    const TextView line = parser.peekLine();
    if (line.starts_with(u';')) {
      parser.readLine();
    } else if (!reader.readLine(parser)) {
      throw DefinitionError::inLine(line);
    }
  }
  return definition;
}

Text writeDefinitionText(const Definition& definition, TextView lineEnd) {
  return GeneratedWriter(definition, lineEnd).write();
}

}  // namespace app
