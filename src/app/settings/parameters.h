#pragma once

#include <array>
#include <functional>
#include <memory>

#include "app/data/field_reference.h"
#include "app/settings/field_references.h"
#include "app/settings/parameter_flags.h"
#include "vocabulary/flags.h"

namespace app {

class GqTableInfo;
class ResSchedSettings;
class RyHighlight;
class RyInterface;

// Where a double click opens the edit dialog of a node or group.
enum class EditDialogCaller : uint32_t { none = 0, diagram = 1, table = 2 };
VOCABULARY_FLAGS(EditDialogCaller);

// Along which border of a row the overlap layer is drawn.
enum class OverlapLayerPosition { unknown = 0, top = 37, bottom = 39 };

// The fields that tell when an activity is and how long it works. Negative ones are missing.
struct DateFields {
  int start = kNoField;
  int end = kNoField;
  int duration = kNoField;
  bool operator==(const DateFields&) const = default;
};

// How a control behaves: its switches, the roles of the data fields, and the settings of editing,
// tooltips and scrolling. Field references are entries as in field_reference.h.
class RyParameterData : public FieldReferringRecord {
 public:
  explicit RyParameterData(KlBAGlobalDataHolder* owner = nullptr);
  ~RyParameterData() override;

  SettingsTable table() override;
  void readSettings(KlBAIniFile& ini, TextView section = {}) override;
  // The highlight of the tracking space is written also when only it has changed.
  void writeSettings(KlBAIniFile& ini, TextView section = {}) override;

  // A number that is no flag reads as false. The setter answers whether something changed.
  bool getFlag(ParameterFlag flag) const { return isFlag(flag) && flags_[static_cast<int>(flag)]; }
  bool setFlag(ParameterFlag flag, bool value);
  bool isAnySpecialInplaceEditingFlagEnabled() const;

  // Takes from the data definition what the configuration left open, and gives the fields of links
  // their table. The interface is told the tables' indexes, and keeps a pointer to this record.
  void connectToDataDefinition(RyInterface* dataInterface);
  // Then, whether the configuration had dates or durations in a field that can't hold them, since
  // it was written for another definition. The present one says where these are, and where it has
  // the codes of the outline. The application has been told.
  bool isOfOtherDefinition() const { return isOfOtherDefinition_; }

  // kNoField for a number that is no pseudo field; kFieldNotConfigured before the record is
  // connected, and for the roles that no definition can name. Start, end and duration that nobody
  // has given a field are those of the bars.
  int getEncryptedYcDCEntry(PseudoField field) const;
  void setEncryptedYcDCEntry(PseudoField field, int entry);
  // The same, but kFieldNotConfigured for what only the bars can tell.
  int getNamedEntry(PseudoField field) const;
  // Finds the fields of the bars that show those which are known.
  using FindFieldsOfBars = std::function<DateFields(const DateFields& known)>;
  void setFieldsOfBars(FindFieldsOfBars find) { findFieldsOfBars_ = std::move(find); }
  // Where the records have something else in the field of the durations, such as costs, it doesn't
  // have that role.
  bool leavesDurationsOut() const { return leavesDurationsOut_; }
  void setLeavesDurationsOut(bool on) { leavesDurationsOut_ = on; }
  bool isLeftOut(int entry) const;
  // Drops the references into the table of that kind. The parts of a node's ID become the key of
  // the main table. The record isn't marked by this.
  void resetEncryptedYcDCEntries(TableKind kind, const RyDataTableHandler& tables);

  // kNoTable where there is none of that kind. The setter doesn't mark the record.
  int getDataTableYcDCIndex(TableKind kind) const;
  void setDataTableYcDCIndex(TableKind kind, int index);

  RelationType getRelationType() const { return relationType_; }
  void setRelationType(RelationType type) { change(relationType_, type); }
  StructureType getStructureType() const { return structureType_; }
  void setStructureType(StructureType type) { change(structureType_, type); }
  const Text& getStructureCodeDelimiters() const { return structureCodeDelimiters_; }
  // Between the values of a record that is given as one text.
  char16_t getDataDelimiter() const { return dataDelimiter_; }

  // The time units that are added to both ends when the time scale is fitted to the nodes.
  int getTimeScaleMargin() const { return timeScaleMargin_; }
  int getUpdatePeriod() const { return updatePeriod_; }  // milliseconds
  int getNrOfNodesLoadUpdatePartial() const { return nodesPerPartialUpdate_; }

  // Where the engine notes its commands; empty for nowhere.
  const Text& getLogFileName() const { return logFile_; }

  const ResSchedSettings& getResSchedSettings() const { return *resourceScheduling_; }
  ResSchedSettings& changeResSchedSettings();  // marks the record

  // Drawing.
  const Text& getOverlapLayerName() const { return overlapLayerName_; }
  void setOverlapLayerName(TextView name) { change(overlapLayerName_, name); }
  OverlapLayerPosition getOverlapLayerPosition() const { return overlapLayerPosition_; }
  const Text& getBARHistoSeparationLineColorString() const { return histogramLineColor_; }
  int getLinkDrawingPriority() const { return linkDrawingPriority_; }
  int getFormatsMMFactor() const { return formatsMMFactor_; }  // 1 or 100
  RyHighlight& getRyTrackingSpaceHighlight() const { return *trackingSpace_; }

  // Mouse and keyboard. Times are milliseconds; −1 is that of the system.
  int getPhantomLayerHeight() const { return phantomLayerHeight_; }
  void setPhantomLayerHeight(int height) { change(phantomLayerHeight_, height); }
  int getNotchingThreshold() const { return notchingThreshold_; }
  int getArrowKeyMode() const { return arrowKeyMode_; }

  EditDialogCaller getGroupEditDialogCaller() const { return groupDialogCaller_; }
  EditDialogCaller getNodeEditDialogCaller() const { return nodeDialogCaller_; }
  bool getLinkEditDialogCaller() const { return linkOpensDialog_; }
  bool getTimeScaleEditDialogCaller() const { return timeScaleOpensDialog_; }

 private:
  std::vector<int*> fieldReferences() override;
  void fieldReferencesRestored(const RyDataTableHandler& tables) override;

  static bool isFlag(ParameterFlag which) { return static_cast<unsigned>(which) < kParameterFlags; }
  bool& flag(ParameterFlag which) { return flags_[static_cast<int>(which)]; }
  int& field(PseudoField role) { return fields_[static_cast<int>(role)]; }
  int field(PseudoField role) const { return fields_[static_cast<int>(role)]; }

  std::vector<SettingKey> generalSettings();
  std::vector<SettingKey> barSettings();
  std::vector<SettingKey> flagSettings(TextView section);
  void readEditingExtensions(KlBAIniFile& ini);
  void leaveOutForeignFields(const GqTableInfo& mainTable);
  void connectCalendarField(const GqTableInfo& mainTable);
  int takeOverOlderCalendarField();
  void connectLinkFields();
  void connectTables(RyInterface& dataInterface);
  void takeIdPartsFromKey(const RyDataTableHandler& tables);

  std::array<bool, kParameterFlags> flags_{};
  std::array<int, kPseudoFields> fields_;
  FindFieldsOfBars findFieldsOfBars_;
  bool leavesDurationsOut_ = false;
  bool isOfOtherDefinition_ = false;
  std::array<int, 4> tableIndexes_{0, 1, 2, 3};  // by TableKind
  RelationType relationType_ = RelationType::none;
  StructureType structureType_ = StructureType::hierarchy;
  Text structureCodeDelimiters_ = u".";
  char16_t dataDelimiter_ = u';';
  int timeScaleMargin_ = 0;
  int updatePeriod_ = 0;
  int nodesPerPartialUpdate_ = 0;
  Text logFile_;
  std::unique_ptr<ResSchedSettings> resourceScheduling_;

  Text overlapLayerName_;
  OverlapLayerPosition overlapLayerPosition_ = OverlapLayerPosition::bottom;
  Text histogramLineColor_ = u"RGB(0,0,0)";
  int linkDrawingPriority_ = 0;
  int formatsMMFactor_ = 100;
  std::unique_ptr<RyHighlight> trackingSpace_;

  int tooltipDuration_ = -1;
  int tooltipChangeDuration_ = -1;
  int tooltipPointerDuration_ = -1;
  int autoscrollSensitivity_ = 0;
  int autoscrollElapseTime_ = 150;
  int phantomLayerHeight_ = 200;
  int notchingThreshold_ = 5;
  int arrowKeyMode_ = 127;
  int arrowKeyStepSizeMultiplier_ = 10;
  int16_t dragMode_ = 0;
  int16_t dropMode_ = 2;
  bool dragWithPhantom_ = true;
  bool dragWithMouseCursor_ = true;
  EditDialogCaller groupDialogCaller_ = EditDialogCaller::none;
  EditDialogCaller nodeDialogCaller_ = EditDialogCaller::diagram;
  bool linkOpensDialog_ = true;
  bool timeScaleOpensDialog_ = true;
};

}  // namespace app
