/*
 * Loads the engine from a shared library, looks up its entry point and picks the family, and with
 * it the row widths, by the start of its version. Until a family is found a unique_ptr owns the
 * handle, so a failure closes the library again.
 */
#include "app/planning/engine/library.h"

#include <dlfcn.h>

#include <memory>

#include "app/base/files/library_loader.h"

namespace app::RyResourceScheduler {
namespace {

// The final dot matters: "7.10.3" does not start with "7.1.".
constexpr EngineFamily kEngineFamilies[] = {
    {1, "7.1.", {45, 32, 18}},
    {2, "7.2.", {45, 32, 18}},
    {3, "7.3.", {TaskColumn::count, OperationColumn::count, StockInfoColumn::count}},
};

// Some write it as "7, 2, 0, 12".
std::string versionOf(void* library) {
  // Without this symbol the version is empty, fits no family and leads to wrongLibraryVersion.
  const auto* const text = static_cast<const char*>(::dlsym(library, "tarvusFileVersion"));
  std::string version = text ? text : "";
  std::erase(version, ' ');
  std::ranges::replace(version, ',', '.');
  return version;
}

}  // namespace

EngineLibrary loadEngineLibrary(TextView fileName, TextView folder) {
  const auto close = [](void* handle) { ::dlclose(handle); };
  std::unique_ptr<void, decltype(close)> library(
      KlBATool::loadLibraryFromSearchPath(fileName, folder).handle);
  void* const entry = library ? ::dlsym(library.get(), "CALLOMC") : nullptr;
  if (!entry) throw ScheduleResult{ScheduleResultEnum::libraryNotFound};

  const std::string version = versionOf(library.get());
  for (const EngineFamily& family : kEngineFamilies) {
    if (!version.starts_with(family.versionStart)) continue;
    // release() gives up ownership without closing, since the returned entry points into the
    // library.
    const bool isOwn = ::dlsym(library.release(), "tarvusPlansProgress") != nullptr;
    return {reinterpret_cast<decltype(&CALLOMC)>(entry), version, family, isOwn};
  }
  throw ScheduleResult{ScheduleResultEnum::wrongLibraryVersion};
}

const EngineLibrary& installedEngineLibrary() {
  static const auto& engine = *new EngineLibrary(loadEngineLibrary(u"tarvus64.so"));
  return engine;
}

}  // namespace app::RyResourceScheduler
