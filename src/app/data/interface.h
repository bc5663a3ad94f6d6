#pragma once

#include <functional>
#include <optional>

#include "app/data/field_value.h"
#include "app/data/interface/binding.h"
#include "app/data/relation_types.h"
#include "app/engine_names.h"

namespace app {

enum class DataError;
class KlBAListItemObList;
class RyParameterData;

enum class LinkEnd { predecessor, successor };

// The fields of a link's record that a list field fills; kNoField for those that it lacks.
struct ListedLinkFields {
  int predecessor = 1;
  int successor = 2;
  int type = 3;
  int lag = 4;
  int lagUnit = kNoField;
  int predecessorProject = kNoField;
  int successorProject = kNoField;
  int projectsDiffer = kNoField;
};

// Answers what every record asks: which text is its ID, which fields have the roles, and how its
// values come from the application and go back.
class RyInterface : public KlBAInterface {
 public:
  explicit RyInterface(RyGlobalDataHolder& holder);
  ~RyInterface() override;

  // Takes the definition from the text, or else from the ".ifd" file that is named like the
  // configuration and lies beside it. False after a message.
  bool init(TextView configurationPath, TextView dataFileName, TextView definitionText = {});

  // Until the parameters are set, no field has a role.
  RyParameterData* getParameterData() const { return parameters_; }
  void setParameterData(RyParameterData* parameters) { parameters_ = parameters; }
  int getEncryptedYcDCEntry(PseudoField role) const;  // negative when no field has it
  RelationType getRelationType() const;
  // Which kind the parameters give a table.
  std::optional<TableKind> getStandardTableKind(const KlBATableInfo& table) const;
  // Of table 0, or kNoField.
  int getMainQualifierFieldID(TextView name) const;
  bool hasExtendedDataTables() const;

  // Grows with each change of a data table or of its fields, for those who keep what follows from
  // them.
  uint64_t getStructureRevision() const { return structureRevision_; }
  void noteStructureChange() { ++structureRevision_; }

  int getPseudoDataTableYcDCIndex() const { return pseudoIndex_; }
  void setPseudoDataTableYcDCIndex(int index) { pseudoIndex_ = index; }
  int getAdditionalFieldIndex(AdditionalField field) const {
    return encryptYcDCEntry(static_cast<int>(field), pseudoIndex_);
  }
  static Text getAdditionalFieldName(AdditionalField field);  // most have none

  // IDs. The values of the key fields are joined by "|"; when all are empty, the ID is. A table of
  // nodes without a key uses kIdParts, one of links the IDs of the two ends. Other tables without a
  // key give nothing.
  std::optional<Text> getIDString(const GfDataContainer& record, int tableIndex) const;
  Text getMainDataIDString(const GfDataContainer& record) const;
  Text getMainDataIDString(const GfDCUser& node) const;  // or a carrier
  // Of a link that comes from a list field, the IDs of the nodes that it is connected to count.
  Text getLinkIDString(const GfDataContainer& record) const;
  Text getLinkIDString(const GfDCUser& link) const;                  // or a carrier
  static Text joinLinkID(TextView predecessor, TextView successor);  // empty when either is
  // The nodes that a link's record names.
  Text getPredecessorIDString(const GfDataContainer& record) const;
  Text getSuccessorIDString(const GfDataContainer& record) const;
  // With pairs, the entries in which a link's record has the parts of that ID; negative for none.
  std::array<int, 3> getLinkEndEntries(LinkEnd end) const;
  ListedLinkFields getListedLinkFields() const;
  // The first key field gets the ID, and the others are emptied.
  void setIDString(GfDataContainer& record, int tableIndex, TextView id) const;
  // False when the table has no key.
  bool copyKeyFields(const GfDataContainer& source, GfDataContainer& target, int tableIndex) const;

  // Values. One that doesn't fit its field, or has none, refuses all: the record stays as it is,
  // and the view's last error is DataError::badValue. The same holds for a negative duration.
  bool copyOCXDataToDataContainer(int tableIndex, GfDataContainer& record,
                                  const RecordValue& value) const;
  bool copyOCXDataToDataContainer(int tableIndex, GfDataContainer& record, int field,
                                  const FieldValue& value) const;
  // As the types of their fields; what a file held that is none comes as a text.
  FieldValues copyDataContainerToOCXData(int tableIndex, const GfDataContainer& record) const;
  FieldValue copyDataContainerToOCXData(int tableIndex, const GfDataContainer& record,
                                        int field) const;
  // What such a text is, and what its field takes; nothing for any other value.
  std::optional<Text> explainUnreadable(int tableIndex, const GfDataContainer& record,
                                        int field) const;
  int getDurationField(const GqTableInfo& table) const;  // kNoField: the durations are elsewhere
  bool isNegativeDuration(const GqTableInfo& table, const GqDefinitionField& field,
                          const FieldValue& value) const;
  // Why the record of a node can't have the duration that it has.
  Text explainDuration(const GfDataContainer& record) const;
  // Makes an error the last one of the view, if there is a view.
  void setLastError(DataError error, TextView text = {}) const;

  const RelationTypes& relationTypes() const { return relationTypes_; }
  // "FS", "SS", "FF" or "SF" for what means one of these in the data; any other text as it is.
  Text normaliseRelationType(TextView text) const { return relationTypes_.normalise(text); }
  // Lets the application supply the names that users see.
  void updateRelationTypeNames();

  // Texts such as "&[Current page]" in legends and boxes. The names in the list begin with a blank,
  // and their ID strings are "PAGE", "NUMPAGES" and "SYSTEM_DATE".
  const KlBAListItemObList& getPlaceholderList() const { return *placeholders_; }
  std::optional<Text> resolvePlaceholder(TextView placeholder) const;
  Text replacePlaceholders(TextView text) const;

  // Why this value doesn't fit the field, with an example of one that does.
  Text explainMisfit(const GqDefinitionField& field, const FieldValue& value) const;
  Text explainLinkType(TextView unknown) const;
  // Why there can be no link between the nodes that a link's record names; nothing when there can.
  std::optional<Text> explainLinkEnds(const GfDataContainer& record,
                                      const std::function<bool(TextView id)>& isNode) const;

 private:
  Text getLinkEndID(const GfDataContainer& record, LinkEnd end) const;
  bool refuseValue(TextView message) const;
  void publishRelationTypes();

  RyParameterData* parameters_ = nullptr;
  int pseudoIndex_ = kNoTable;
  uint64_t structureRevision_ = 0;
  RelationTypes relationTypes_;
  std::unique_ptr<KlBAListItemObList> placeholders_;
};

}  // namespace app
