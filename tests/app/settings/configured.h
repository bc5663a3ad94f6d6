/*
 * Gives the tests a ready control on a configuration text, with helpers that read and write
 * settings records through an ini file on the same holder.
 */
#pragma once

#include "app/base/configuration/ini_file.h"
#include "app/settings/client.h"
#include "app/settings/global_data.h"
#include "support/app/recording_view.h"

namespace app {

// An initialized holder with a view, on a configuration text.
struct Configured {
  explicit Configured(TextView text = {}) : messages(holder.getMessenger()) {
    // The view has to be set before initialize(), so that errors met there can reach it.
    holder.setCurrentView(&view);
    holder.readConfigurationContentsFromMemory(u"test.ini", u"[Test]\n" + Text(text));
    holder.initialize();
  }

  // "(none)" for a key that isn't there.
  Text stored(TextView section, TextView key) {
    KlBAIniFile ini(holder);
    ini.setSection(section);
    return ini.existsKey(key) ? ini.readString(key) : u"(none)";
  }
  Text contents() { return KlBAIniFile(holder).getContents(); }

  template <class Record>
  Record& read(Record& record) {
    KlBAIniFile ini(holder);
    record.readSettings(ini);
    return record;
  }
  template <class Record>
  void write(Record& record) {
    KlBAIniFile ini(holder);
    record.writeSettings(ini);
  }

  RyClient& client() { return holder.getGfClient(); }

  // Declared before the holder, which keeps a pointer to it, and therefore destroyed after it.
  support::RecordingView view;
  RyGlobalDataHolder holder;
  MessengerScope messages;
};

}  // namespace app
