#pragma once

#include <filesystem>
#include <memory>
#include <set>
#include <span>
#include <vector>

#include "app/base/configuration/global_data_holder.h"
#include "app/elements/references.h"
#include "app/engine_names.h"
#include "app/settings/picture_field.h"

namespace platform {
class Bitmap;
}

namespace app {

class KlBAListItemObList;
class RyClient;
class RyGraphicAttributesData;
class RyHandler;
class RyInterface;
class RyMasterSettingsData;
class RyPrintControl;
class RySettingsData;

// A type of relation between two nodes, as users see it.
struct RelationshipName {
  Text name;       // "Finish-to-start (FS)"
  Text shortText;  // "FS"
};

// All that the parts of one control share: besides its configuration the engine's client, the
// records of its settings, its handlers and its pictures. It ends last. A holder that is made on a
// master shares all of this with it; two controls share nothing.
//
//   RyGlobalDataHolder holder;
//   holder.readConfigurationContentsFromMemory(u"plan.ini", text);
//   holder.initialize();
class RyGlobalDataHolder : public KlBAGlobalDataHolder {
 public:
  explicit RyGlobalDataHolder(RyGlobalDataHolder* master = nullptr);
  ~RyGlobalDataHolder() override;

  // Reads the three records from the configuration and sets the client up by them. Called again, it
  // reads them again for the same client. On a holder with a master there is nothing to do.
  void initialize();
  // Writes the three records into the configuration.
  void writeSettings();
  // Whether the application is asked for the texts that it may replace. The configuration keeps it.
  void enableSupplyTextEvent(bool on);

  // Asked for before initialize(), they are made with the records as they stand.
  RyClient& getGfClient();
  GfSystem& getGfSystem();

  RySettingsData& getSettingsData() const;
  RyGraphicAttributesData& getGraphicAttributesData() const;
  RyMasterSettingsData& getMasterSettingsData() const;
  RyPrintControl& getPrintControl() const;

  // The document's data interface, while there is one.
  RyInterface* getSavedInterface() const;
  void setSavedInterface(RyInterface* dataInterface);

  // FS, FF, SS and SF, then those that the configuration adds. The data interface fills the list.
  const std::vector<RelationshipName>& getRelationships() const;
  void setRelationships(std::vector<RelationshipName> relationships);

  // Files.

  // The folder in which relative names are looked for first.
  const Text& getFilePath() const;
  void setFilePath(TextView folder);
  // A relative name is looked for there, then in the current directory, then in the install
  // directory. Addresses of the web stay as they are. A file that must exist and doesn't is
  // reported to the view, and the answer is empty.
  enum class FileCheck { mustExist, none };
  Text getAbsoluteFilePath(TextView name, FileCheck check = FileCheck::mustExist);

  // The folder whose files visitors may choose in dialogs; empty: none.
  void setVisitorFolder(std::filesystem::path folder);
  // Whether a visitor may enter that name of a picture: of an image resource, or of a regular file
  // in that folder or below it. Addresses of the web would have the server ask its own network.
  bool isOpenToVisitors(TextView picture);
  // The same for the text of a record, where a plain name such as "red.png" stands for one of the
  // application's pictures.
  bool isOpenInRecords(TextView picture);
  // Whether it can only be a text: "Kitchen/Bath" leads nowhere, and ends like no picture.
  bool isNoPictureName(TextView text);
  // Where the application's records name pictures. Noted before a visitor changes the settings.
  std::set<PictureField>& pictureFields() const;

  // Pictures.

  // From now on no file and no address is opened: for a configuration that is not trusted yet.
  void leaveOutPictures();
  // The picture of an image resource, a web address or a file, made once for each owner (a project
  // or a chart) and name; it goes with its owner. Null for an empty name. An address that can't be
  // read throws DownloadError, and then gives null for a while.
  GfInclGraphic* getInclGraphic(GfObject& owner, TextView name);
  // Another number once the file of a picture has changed.
  int getPictureVersion(TextView name);
  std::size_t countGraphics() const;
  void releaseUnusedGraphics();
  // Gives a name a picture of the page's, also where it is already shown; null takes it away.
  void defineImageResource(TextView name, const platform::Bitmap* picture);
  bool isImageResource(TextView name) const;

  // Handlers.

  // A handler may come and go during any of the walks below.
  void addHandler(RyHandler& handler);
  void removeHandler(RyHandler& handler);

  // Lets all handlers that may refer to such an element look for it, or rename it. Of a check that
  // finds a user a message is kept.
  enum class UsageMessage { kept, shown };
  void handleRefElementUsage(KlBAElementUsageDescriptor& usage,
                             UsageMessage message = UsageMessage::kept,
                             std::span<const RyHandler* const> except = {});
  Text describeUse(const KlBAElementUsageDescriptor& usage);  // the message about its hit
  // Whether any of their elements has to follow a data field. Filters don't count.
  bool isFieldReferredTo(int field) const;
  const Text& getLastErrorMessageString() const;
  void setLastErrorMessageString(TextView message);
  // They forget the elements of this type that they have looked up.
  void invalidateReferenceElements(ElementType type);
  // Around a change of the data tables: they hold their fields by name meanwhile.
  void convertDataFieldReferences(const DataFieldNames& tables, FieldConversion direction);

  // The words for "{element}" and its like in texts about this type.
  const KlBAListItemObList& getOrCreateKeywordReplacementsList(ElementType type);

 private:
  struct Control;

  void initObjectLayer();
  void registerConfiguredColors();
  Text findRelativeFile(TextView name, FileCheck check);

  std::shared_ptr<Control> control_;
};

}  // namespace app
