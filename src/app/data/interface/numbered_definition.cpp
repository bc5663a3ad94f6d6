/*
 * Reads the older grammar, in which a line starts with a numeric code, into a definition. A header
 * line opens a table, the field lines append to it with ids counted from 0, and the role lines
 * then name fields by their short names. So the fields have to be read before the roles that use
 * them. NumberedReader keeps the count of ids between lines, while readNumberedDefinition splits
 * the text and reports malformed lines.
 */
#include <algorithm>

#include "app/data/interface/csv.h"
#include "app/data/interface/definition_text.h"
#include "app/data/interface/type_code.h"

namespace app {
namespace {

// A line is a code of five characters, a blank and a text.
constexpr std::size_t kNumberedCodeLength = 5;

struct NumberedTable {
  int headerCode;
  int fieldCode;
};
// The place in this list is the index of the table in the definition. The minus sign belongs to
// the code of a field line and fills its five characters.
constexpr NumberedTable kNumberedTables[] = {{264, -6418}, {267, -6426}, {268, -6425}};
constexpr int kNumberedRelations = 1;
constexpr int kNumberedHeadings = 2;

// The lines that give roles to fields, which they name by their short names.
struct NumberedRole {
  int code;
  int position;
  PseudoField role;
};
// Stands for whatever place a name has in its line. With several known names the last one wins,
// since each overwrites the role.
constexpr int kEveryPosition = -1;
constexpr int kStructureLine = 6441;
constexpr NumberedRole kNumberedRoles[] = {
    {6431, 0, PseudoField::id},
    {6431, 1, PseudoField::secondId},
    {6432, kEveryPosition, PseudoField::duration},
    {6433, 0, PseudoField::start},
    {6433, 1, PseudoField::secondStart},
    {6434, 0, PseudoField::finish},
    {6434, 1, PseudoField::secondFinish},
    {6435, 0, PseudoField::predecessor},
    {6435, 1, PseudoField::secondPredecessor},
    {6436, 0, PseudoField::successor},
    {6436, 1, PseudoField::secondSuccessor},
    {6437, 0, PseudoField::linkType},
    {6437, 1, PseudoField::lag},
    {6438, kEveryPosition, PseudoField::totalFloat},
    {6439, 0, PseudoField::description},
    {6439, 0, PseudoField::title},
    {6440, kEveryPosition, PseudoField::completion},
    {kStructureLine, 1, PseudoField::structureCode},
    {kStructureLine, 1, PseudoField::group},
    {kStructureLine, 2, PseudoField::level},
};

// The structure line with commas. The place without a role holds the structure code.
constexpr std::optional<PseudoField> kCommaFormRoles[] = {PseudoField::structureCode,
                                                          PseudoField::level,
                                                          PseudoField::thirdStructureField,
                                                          std::nullopt,
                                                          PseudoField::wbs,
                                                          PseudoField::siblingOrder};

constexpr TypeWord<StructureType> kLongStructureMarks[] = {{u"LEV", StructureType::level},
                                                           {u"PAR", StructureType::parentChild},
                                                           {u"HIER", StructureType::hierarchy}};

// Takes the text up to the delimiter off the front; without the blanks around it.
TextView takeToken(TextView& text, char16_t delimiter) {
  text = trimLeft(text);
  const TextView token = text.substr(0, text.find(delimiter));
  // Drops the delimiter as well; the minimum covers the last token, which has none behind it. From
  // "AB, C" with a comma it takes "AB" and leaves " C".
  text.remove_prefix(std::min(token.size() + 1, text.size()));
  return trimRight(token);
}

class NumberedReader {
 public:
  explicit NumberedReader(Definition& definition) : definition_(definition) {}

  // False for a line that makes the definition faulty.
  bool readLine(int code, TextView text) {
    const bool isHeader = text.starts_with(u"* * *");
    for (int table = 0; table < std::ssize(kNumberedTables); ++table) {
      if (isHeader && code == kNumberedTables[table].headerCode) beginTable(table);
      if (!isHeader && code == kNumberedTables[table].fieldCode) return readField(table, text);
    }
    if (isHeader) return true;
    if (code == kStructureLine && text.find(u',') != text.npos) {
      readStructureWithCommas(text);
    } else if (std::ranges::count(kNumberedRoles, code, &NumberedRole::code) > 0) {
      readRoles(code, text);
    }
    return true;
  }

 private:
  void beginTable(int table) {
    // Set at the first header of the relation table, as the table doesn't exist before it.
    if (table == kNumberedRelations && !definition_.getTable(table)) {
      definition_.createTableAt(0).relationType = RelationType::pairs;
    }
    definition_.createTableAt(table);
    // One counter serves all tables, so it restarts here. A second header for the same table would
    // lead to ids that are taken, and its next field makes the definition faulty.
    nextID_ = 0;
  }

  // The line also says where the field stands in records of fixed columns, which are not read.
  bool readField(int table, TextView text) {
    GqDefinitionField field{.name = {}, .id = nextID_++};
    setFlagsText(field, u"0101");
    field.shortName = takeToken(text, u' ');
    if (const TextView type = takeToken(text, u' '); !type.empty()) {
      parseTypeCode(field, type, Grammar::numbered);
    }
    // In "N1 T 0-8 Task name, more" the short name is N1, the type T, "0-8" is dropped and the
    // name is "Task name". For this table the place may be written as "0 - 8", so the part up to
    // the dash goes first and the next word after it.
    if (table == kNumberedHeadings) takeToken(text, u'-');
    takeToken(text, u' ');
    field.name = takeToken(text, u',');
    return definition_.createTableAt(table).createField(std::move(field));
  }

  int findFieldInTables(TextView shortName) const {
    // The search starts at table 0, so a short name that occurs in several tables means the field
    // of the first.
    for (int index = 0; index < definition_.getNoOfTables(); ++index) {
      const GqTableInfo* const table = definition_.getTable(index);
      if (const auto* field = table ? table->getFieldByShortName(shortName) : nullptr)
        return field->id;
    }
    return kNoField;
  }

  void readRoles(int code, TextView text) {
    GqTableInfo& main = definition_.createTableAt(0);
    for (int position = 0; !trim(text).empty(); ++position) {
      const TextView token = takeToken(text, u' ');
      if (const int id = findFieldInTables(token); id != kNoField) {
        // Goes on after a match, because one place may give two roles, such as description and
        // title.
        for (const NumberedRole& each : kNumberedRoles) {
          if (each.code == code && (each.position == position || each.position == kEveryPosition)) {
            main.setSlotField(each.role, id);
          }
        }
      } else if (code == kStructureLine && position == 0) {
        main.structureType = findTypeWord(kLongStructureMarks, token).value_or(StructureType::none);
      } else if (code == kStructureLine) {
        main.structureCode = token;
      }
    }
  }

  void readStructureWithCommas(TextView text) {
    GqTableInfo& main = definition_.createTableAt(0);
    TextView token = takeToken(text, u',');
    const std::optional<StructureType> type = findTypeWord(kStructureWords, token);
    main.structureType = type.value_or(StructureType::hierarchy);
    // A type is optional. "LEVEL,C1,C2" uses up its first token for the type; "C1,C2" is a
    // hierarchy, and C1 is already the field of the structure code.
    if (type) token = takeToken(text, u',');
    for (const std::optional<PseudoField>& role : kCommaFormRoles) {
      // The first empty place ends the line, even if more follow, and the remaining roles stay as
      // they are.
      if (token.empty()) return;
      if (role) {
        main.setSlotField(*role, findFieldInTables(token));
      } else {
        main.structureCode = token;
      }
      token = takeToken(text, u',');
    }
  }

  Definition& definition_;
  int nextID_ = 0;
};

}  // namespace

bool isNumberedVersionLine(TextView line) {
  // The size is tested before substr, which would throw for a line of just the five characters.
  return (line.starts_with(u"6.100") || line.starts_with(u"6.200") || line.starts_with(u"7.000")) &&
         line.size() > kNumberedCodeLength &&
         line.substr(kNumberedCodeLength + 1).starts_with(u"15");
}

Definition readNumberedDefinition(TextView text) {
  GqCSVLineParser lines(text);
  lines.readLine();
  Definition definition;
  NumberedReader reader(definition);
  while (!lines.atEnd()) {
    const TextView line = lines.readLine();
    if (line.starts_with(u':') || line.starts_with(u';')) continue;
    // An empty line ends the definition, and what follows it is not read.
    if (line.size() < 2) break;
    // The text behind the blank must have at least one character, so a bare code is an error too.
    const bool wellFormed =
        line.size() > kNumberedCodeLength + 1 && line[kNumberedCodeLength] == u' ';
    if (!wellFormed || !reader.readLine(toInt(line), line.substr(kNumberedCodeLength + 1))) {
      throw DefinitionError::inLine(line);
    }
  }
  return definition;
}

}  // namespace app
