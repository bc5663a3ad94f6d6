#include "control/defaults/built_in_texts.h"

#include <algorithm>
#include <functional>
#include <ranges>

#include "app/base/texts/number_text.h"
#include "app/base/texts/text_encoding.h"
#include "app/data/interface/definition_text.h"

namespace gantt::detail {
namespace {

constexpr TextView kName = u"gantt.ini";
constexpr TextView kConfiguration =
#include "control/defaults/gantt.ini.inc"
    ;
constexpr TextView kDefinition =
#include "control/defaults/gantt.ifd.inc"
    ;

auto rolesOfNodes() {
  return std::views::iota(0, kDefinedPseudoFields) |
         std::views::transform([](int number) { return PseudoField{number}; }) |
         std::views::filter(std::not_fn(isRoleOfLinks));
}

bool hasRole(const GqTableInfo& table, const GqDefinitionField& field) {
  return std::ranges::any_of(
      rolesOfNodes(), [&](PseudoField role) { return table.getSlotFieldID(role) == field.id; });
}

// Finds the fields that do the work of the built-in ones in another table of nodes.
class Counterparts {
 public:
  explicit Counterparts(const GqTableInfo& table) : table_(table) {}

  // By role or name, and with "~" before the name also the one that has the number and type of the
  // built-in field, and no role. kNoField where there is none.
  int find(TextView name) const {
    const bool mayBeInPlace = name.starts_with(u'~');
    const GqDefinitionField& builtIn = wanted(name.substr(mayBeInPlace ? 1 : 0));
    const int field = find(builtIn);
    return field == kNoField && mayBeInPlace && isInPlace(builtIn) ? builtIn.id : field;
  }

 private:
  const GqDefinitionField& wanted(TextView builtInName) const {
    return *std::ranges::find(builtIn_.fields(), builtInName, &GqDefinitionField::name);
  }

  int find(const GqDefinitionField& wanted) const {
    if (const int field = findByRole(wanted); field != kNoField) return field;
    const auto named = std::ranges::find_if(table_.fields(), [&](const GqDefinitionField& field) {
      return field.name == wanted.name && canStandIn(&field, wanted);
    });
    return named != table_.fields().end() ? named->id : kNoField;
  }

  bool isInPlace(const GqDefinitionField& wanted) const {
    const bool isOtherDate = wanted.type == DataFieldType::dateTime && tellsDates();
    return !isOtherDate && canStandIn(table_.getFieldByID(wanted.id), wanted);
  }

  int findByRole(const GqDefinitionField& wanted) const {
    for (const PseudoField role : rolesOfNodes()) {
      if (builtIn_.getSlotFieldID(role) != wanted.id) continue;
      const GqDefinitionField* const field = table_.getFieldByID(table_.getSlotFieldID(role));
      const bool isDate = wanted.type == DataFieldType::dateTime;
      if (field && (field->type == DataFieldType::dateTime) == isDate && hasItsSense(role))
        return field->id;
    }
    return kNoField;
  }

  // In outlines of other kinds the field of the codes has something else, such as IDs of parents.
  bool hasItsSense(PseudoField role) const {
    return role != PseudoField::structureCode || table_.structureType == StructureType::hierarchy;
  }

  // A bar between the start and a date of another kind would take that along when it is dragged.
  bool tellsDates() const {
    const auto isElsewhere = [this](TextView date) {
      const int field = find(date);
      return field != kNoField && field != wanted(date).id;
    };
    return table_.getSlotFieldID(PseudoField::start) != kNoField ||
           table_.getSlotFieldID(PseudoField::finish) != kNoField || isElsewhere(u"Start") ||
           isElsewhere(u"End");
  }

  bool canStandIn(const GqDefinitionField* field, const GqDefinitionField& wanted) const {
    return field && field->type == wanted.type && !hasRole(table_, *field);
  }

  const GqTableInfo& table_;
  const Definition definition_ = readGeneratedDefinition(kDefinition);
  const GqTableInfo& builtIn_ = *definition_.getTable(0);
};

// The line with numbers in the place of names. Nothing where it counts only with a field that the
// table lacks, or without one that it has.
std::optional<Text> fitLine(TextView line, const Counterparts& fields) {
  Text fitted;
  for (std::size_t start; (start = line.find(u'{')) != TextView::npos;) {
    const std::size_t end = line.find(u'}', start);
    const TextView before = line.substr(0, start);
    TextView name = line.substr(start + 1, end - start - 1);
    line.remove_prefix(end + 1);
    if (const bool mustLack = name.starts_with(u"no "); mustLack || name.starts_with(u"with ")) {
      const bool hasField = fields.find(name.substr(name.find(u' ') + 1)) != kNoField;
      if (hasField == mustLack) return std::nullopt;
      continue;
    }
    const bool isNeeded = name.ends_with(u'!');
    if (isNeeded) name.remove_suffix(1);
    const std::size_t other = std::min(name.find(u'?'), name.size());
    const int field = fields.find(name.substr(0, other));
    const bool beginsCondition = before == u"Condition=[";
    if (field == kNoField && (isNeeded || beginsCondition)) return std::nullopt;
    const bool hasOther = field == kNoField && other < name.size();
    fitted.append(before).append(hasOther ? Text(name.substr(other + 1)) : toText(field));
  }
  return fitted.append(line);
}

Text configurationFor(const GqTableInfo& table) {
  const Counterparts fields(table);
  Text configuration;
  for (TextView rest = kConfiguration; !rest.empty();) {
    const std::size_t end = std::min(rest.find(u'\n'), rest.size() - 1) + 1;
    const TextView line = rest.substr(0, end);
    rest.remove_prefix(end);
    configuration += fitLine(line, fields).value_or(Text());
  }
  return configuration;
}

const Text& configurationForBuiltInTables() {
  static const Text& configuration =
      *new Text(configurationFor(*readGeneratedDefinition(kDefinition).getTable(0)));
  return configuration;
}

Text configurationFor(TextView definition) {
  try {
    const Definition tables = readDefinitionOfFile(definition);
    if (const GqTableInfo* const nodes = tables.getTable(0)) return configurationFor(*nodes);
  } catch (const DefinitionError&) {
    // Whoever opens the control is told.
  }
  return configurationForBuiltInTables();
}

}  // namespace

// An application may have read its texts from files, as they stood there.
ConfigurationTexts withBuiltInTexts(const YcConfigurationStorage& storage) {
  const Text definition = app::decodeText(storage.InterfaceDefinition);
  Text configuration = !storage.Configuration.empty() ? app::decodeText(storage.Configuration)
                       : definition.empty()           ? configurationForBuiltInTables()
                                                      : configurationFor(definition);
  return {.name = Text(kName),
          .configuration = std::move(configuration),
          .definition = definition.empty() ? Text(kDefinition) : definition};
}

}  // namespace gantt::detail
