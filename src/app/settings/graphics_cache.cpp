/*
 * Hands out one engine graphic per owner and name, and makes another when the local file behind a
 * name has changed. A request first drops owners that have ended, then looks for a graphic of the
 * same version; failing that, it fills a new one from a picture in memory, a local file or a
 * download. Downloads are kept as temporary files, and failed ones are remembered for a minute. No
 * owner may keep an empty map in graphics_, since the test for ended owners reads its first
 * graphic.
 */
#include "app/settings/graphics_cache.h"

#include <filesystem>
#include <system_error>

#include "app/base/files/dir_manager.h"
#include "app/base/files/file_tools.h"
#include "app/base/messenger.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_text.h"
#include "platform/graphics/device_context.h"
#include "platform/graphics/formats/image_codec.h"
#include "wrapper/appearance.h"

namespace app {

using namespace std::chrono_literals;

namespace {

// Such as "http://pictures.example:8080".
Text serverOf(TextView address) {
  // The closing slash is searched for past the "//" itself. Without "//", or without a later
  // slash, the whole text comes back, so a plain file name counts as its own server.
  const std::size_t start = address.find(u"//");
  return Text(address.substr(0, start == address.npos ? start : address.find(u'/', start + 2)));
}

// Why a file gives no picture.
const char16_t* messageFor(const std::filesystem::path& file) {
  try {
    platform::loadImage(file, 1);
  } catch (const platform::ImageError& error) {
    if (error.cause() == platform::ImageError::Cause::truncated) {
      return u"The picture in file \"%s\" is damaged!";
    }
    if (error.cause() == platform::ImageError::Cause::tooLarge) {
      return u"The picture in file \"%s\" is too large!";
    }
  } catch (const std::system_error&) {
  }
  return u"File \"%s\" holds no picture of a known kind!";
}

}  // namespace

// The engine knows a picture in memory by the handle of a context.
struct GraphicsCache::Image {
  explicit Image(const platform::Bitmap& picture) : bitmap(picture), context(bitmap) {}

  // The context is built from this member, so the bitmap must be declared first; it is then also
  // destroyed last.
  platform::Bitmap bitmap;
  platform::BitmapContext context;
};

GraphicsCache::GraphicsCache() = default;
GraphicsCache::~GraphicsCache() = default;

GfInclGraphic* GraphicsCache::get(GfObject& owner, TextView name, Transparency transparency) {
  if (name.empty() || owner.getHandle() == 0) return nullptr;
  forgetEndedOwners();
  const Text key(name);
  // Taken before loading, so a file that changes meanwhile has another version at the next call.
  const int version = versionOf(key);
  if (const auto owned = graphics_.find(owner.getHandle()); owned != graphics_.end()) {
    const auto found = owned->second.find(key);
    if (found != owned->second.end() && found->second.version == version)
      return found->second.object.get();
  }

  if (hasJustFailed(key) || hasJustFailed(serverOf(key))) return nullptr;
  const QuietErrors quiet(*owner.getClient());
  auto graphic = std::make_unique<GfInclGraphic>(owner);
  if (graphic->getHandle() == 0) return nullptr;
  try {
    load(*graphic, key);
  } catch (const DownloadError& error) {
    // Status 0 blocks the whole server for the pause, another status just this address. The first
    // caller gets the exception, later ones null.
    const bool isSilent = error.status() == 0;
    failures_[isSilent ? serverOf(key) : key] = std::chrono::steady_clock::now();
    throw;
  }
  if (transparency == Transparency::ofFirstPixel) {
    graphic->set(GraphicAttr::transparentColor, TransparentColor::ofFirstPixel);
  }
  // The owner's map is created this late so that a failed load can't leave an empty one behind.
  return (graphics_[owner.getHandle()][key] = {std::move(graphic), version}).object.get();
}

int GraphicsCache::versionOf(Text name) {
  if (KlBATool::isValidURL(name)) return 0;
  std::error_code missing;
  const std::filesystem::path path = toPath(name);
  const std::uint64_t written =
      std::filesystem::last_write_time(path, missing).time_since_epoch().count();
  const std::uint64_t size = std::filesystem::file_size(path, missing);
  // A missing file gives 0, as web addresses do. With a time of 1000 and a size of 24 the result
  // is 31024; larger sums wrap as unsigned numbers before the remainder makes them fit an int.
  return missing ? 0 : static_cast<int>((written * 31 + size) % INT32_MAX);
}

void GraphicsCache::releaseUnused() {
  forgetEndedOwners();
  for (auto& [owner, graphics] : graphics_) {
    std::erase_if(graphics, [](const auto& each) { return !each.second.object->isInUse(); });
  }
  std::erase_if(graphics_, [](const auto& owned) { return owned.second.empty(); });
}

std::size_t GraphicsCache::size() const {
  std::size_t count = 0;
  for (const auto& [owner, graphics] : graphics_) count += graphics.size();
  return count;
}

// The graphics of an owner end with it, and its handle may be another's by now.
void GraphicsCache::forgetEndedOwners() {
  std::erase_if(graphics_, [](const auto& owned) {
    // One graphic can speak for the others because they end together with their owner.
    return owned.second.begin()->second.object->getHandle() == 0;
  });
}

void GraphicsCache::load(GfInclGraphic& graphic, const Text& name) {
  if (const auto image = images_.find(name); image != images_.end()) {
    graphic.set(GraphicAttr::image, static_cast<int64_t>(image->second->context.handle()));
    return;
  }
  if (!opensFiles_) return;
  const Text file = fileOf(name);
  const int result = graphic.set(GraphicAttr::fileName, file);
  // A missing file stays silent. The message has the name asked for, not the path of a temporary
  // file.
  if (result == Result::unreadableGraphic && KlBADirManager::checkFileExistence(file)) {
    KlBAMessenger::showError(formatText(messageFor(toPath(file)), {name}));
  }
}

Text GraphicsCache::fileOf(Text name) {
  if (!KlBATool::isValidURL(name)) return fromPath(toPath(name));
  if (const auto file = downloads_.find(name); file != downloads_.end()) {
    return fromPath(file->second.path());
  }
  constexpr DownloadLimits kLimits{.time = 15s, .silence = 3s};
  return fromPath(downloads_.emplace(name, download(name, kLimits)).first->second.path());
}

bool GraphicsCache::hasJustFailed(const Text& name) const {
  constexpr std::chrono::minutes kPause{1};
  const auto failure = failures_.find(name);
  return failure != failures_.end() && std::chrono::steady_clock::now() - failure->second < kPause;
}

void GraphicsCache::defineImage(TextView name, const platform::Bitmap* picture) {
  const Text key(name);
  if (picture) {
    images_[key] = std::make_unique<Image>(*picture);
  } else if (images_.erase(key) == 0) {
    return;
  }

  forgetEndedOwners();
  for (auto& [owner, graphics] : graphics_) {
    const auto found = graphics.find(key);
    if (found == graphics.end()) continue;
    GfInclGraphic& graphic = *found->second.object;
    const QuietErrors quiet(*graphic.getClient());
    // Cleared first, because without the resource load sets a file name at most.
    graphic.set(GraphicAttr::image, nullptr);
    load(graphic, key);
  }
}

}  // namespace app
