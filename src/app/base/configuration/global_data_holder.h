#pragma once

#include <functional>
#include <map>
#include <memory>

#include "app/base/configuration/configuration_file.h"
#include "app/base/messenger.h"
#include "app/base/texts/text_entry_handler.h"

namespace app {

// What everything in one control shares: its configuration, held in memory, its view, its
// messenger. A holder made on another one, its master, shares all of that.
class KlBAGlobalDataHolder {
 public:
  explicit KlBAGlobalDataHolder(KlBAGlobalDataHolder* master = nullptr)
      : master_(master), shared_(master ? master->shared_ : std::make_shared<Shared>()) {}
  virtual ~KlBAGlobalDataHolder() = default;
  KlBAGlobalDataHolder(const KlBAGlobalDataHolder&) = delete;
  KlBAGlobalDataHolder& operator=(const KlBAGlobalDataHolder&) = delete;

  KlBAGlobalDataHolder* getMasterGlobalDataHolder() const { return master_; }

  // Takes from the configuration what the holder keeps of it.
  void initialize();

  KlBAMessenger& getMessenger() const { return shared_->messenger; }
  HostView* getCurrentView() const { return getMessenger().getView(); }
  void setCurrentView(HostView* view);
  KlBATextEntryHandler* getTextEntryHandler() const { return shared_->textEntryHandler.get(); }
  void setTextEntryHandler(std::unique_ptr<KlBATextEntryHandler> handler);
  // The text of that number as users see it: the application's own, or else the built-in one.
  Text getText(int textId) const;

  Text getCaption(TextView defaultCaption = {}) const;  // the name of the application

  // From the configuration, else the current directory of the process.
  Text getInstallDirectory(bool withSlash);
  Text getWorkingDirectory(bool withSlash);

  // The name of the control's own configuration. A new name drops all that is held in memory.
  const Text& getConfigurationName() const { return shared_->configurationName; }
  void setConfigurationName(TextView name);

  // Takes a text as the control's own configuration, in place of all that was held before; the
  // disk isn't touched by it. After an empty text the file of that name counts: false.
  bool readConfigurationContentsFromMemory(TextView name, TextView text);
  Text writeConfigurationContentsIntoMemory(TextView fileName);
  // Replaces one section by a text, whose own header counts for nothing if it begins with one.
  // Further headers in it begin sections of their own. False for an empty text: the section is
  // gone.
  bool replaceSectionContentsByMemoryStream(TextView fileName, TextView section, TextView text);

  // A configuration by the exact name of its file, which is read unless there is a text in memory.
  std::shared_ptr<ConfigurationFile> loadConfigurationFile(TextView fileName);
  bool releaseConfigurationFile(TextView fileName);  // drops one alone; false when it isn't held
  void destroyFileMemory() { shared_->files.clear(); }
  // Gives the target the sections of the source, and doesn't mark it as changed. A new target is
  // never saved by itself.
  void copyFileSpecifics(TextView source, TextView target);

  // Throw FileError. The first writes a configuration back to its file, the second writes the
  // control's own one to another file and changes nothing in memory.
  void save(TextView fileName);
  void saveCopyAs(TextView path);

  // Whether the control's own configuration rules out UTF-16 files.
  bool isAnsiOnly() const;

 private:
  struct Shared {
    KlBAMessenger messenger;
    std::unique_ptr<KlBATextEntryHandler> textEntryHandler;
    Text caption;
    Text configurationName;
    // Shared with those who work on a file: a message about it may lead the page to drop it.
    std::map<Text, std::shared_ptr<ConfigurationFile>, std::less<>> files;
  };

  std::shared_ptr<ConfigurationFile> addFile(TextView name, ConfigurationFile::Origin origin);

  KlBAGlobalDataHolder* master_;
  std::shared_ptr<Shared> shared_;
};

}  // namespace app
