#pragma once

#include <memory>
#include <unordered_map>

#include "app/base/files/download.h"
#include "app/engine_names.h"
#include "wrapper/core/object.h"

namespace platform {
class Bitmap;
}

namespace app {

// The pictures of one control in the engine, by owner and name. A name is that of an image
// resource, else an address of the web, else that of a file.
class GraphicsCache {
 public:
  enum class Transparency { asStored, ofFirstPixel };

  GraphicsCache();
  ~GraphicsCache();

  // Also a file that gives no picture gets its graphic, which stays empty. An address that can't be
  // read throws DownloadError, and gives null for a while; so do all of a server that doesn't
  // answer within a few seconds. Somebody may be waiting for a picture. A file that has
  // changed gets another graphic; what shows the former one keeps that.
  GfInclGraphic* get(GfObject& owner, TextView name, Transparency transparency);

  // Another number once a local file has changed, comes or goes.
  static int versionOf(Text name);
  // Those that nothing shows any more; downloads stay for the next time.
  void releaseUnused();
  std::size_t size() const;

  // Graphics that have this name already follow. Null removes the resource.
  void defineImage(TextView name, const platform::Bitmap* picture);
  // Graphics are made as before, but stay empty.
  void leaveOutFiles() { opensFiles_ = false; }
  bool hasImage(TextView name) const { return images_.contains(Text(name)); }

 private:
  struct Image;
  struct Graphic {
    std::unique_ptr<GfInclGraphic> object;
    int version = 0;
  };
  using Graphics = std::unordered_map<Text, Graphic>;

  void load(GfInclGraphic& graphic, const Text& name);
  bool hasJustFailed(const Text& name) const;
  Text fileOf(Text name);
  void forgetEndedOwners();

  bool opensFiles_ = true;
  std::unordered_map<Text, TemporaryFile> downloads_;
  std::unordered_map<Text, std::chrono::steady_clock::time_point> failures_;  // by name or server
  std::unordered_map<Text, std::unique_ptr<Image>> images_;
  std::unordered_map<Handle, Graphics> graphics_;  // by owner; none is empty
};

}  // namespace app
