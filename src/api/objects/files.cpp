// Saving and loading whole projects, and groups of a chart's objects.

#include <algorithm>
#include <string>

#include "api/commands/command.h"
#include "api/commands/version.h"
#include "api/objects/charts/charts.h"
#include "engine/core/chart/archivers.h"
#include "engine/core/output/chart_output.h"
#include "engine/core/project/project.h"
#include "engine/formats/combined_highlight.h"
#include "engine/graph/chart_node.h"
#include "engine/layers/layer_definition.h"
#include "engine/layers/layer_object.h"
#include "engine/links/chart_link.h"
#include "engine/raster/areas/area.h"
#include "foundation/archive/archiver.h"
#include "foundation/collections/association.h"
#include "foundation/core/guards.h"
#include "foundation/core/kind_cast.h"
#include "vocabulary/system.h"

namespace api {
namespace {

constexpr char kProjectFile[] = "YC_ALL";

Ref<KlArchiver> newArchiver(YcClient& client, bool binary) {
  const Ref<KlArchiver> archiver =
      binary ? Ref<KlArchiver>(make<KlBinaryArchiver>(&client.system(), engineClasses()))
             : make<KlArchiver>(&client.system(), engineClasses());
  KlString capitals(version::product);
  capitals.toUpper();
  const std::string product = capitals.toUtf8();
  archiver->setVersionName(product + ' ' + version::name);
  archiver->setVersionDate(std::string(version::date) + '\n');
  archiver->setFileStartSign(product + "-File\n");
  archiver->setFileEndSign("End of " + product + "-File\n");
  return archiver;
}

ArchiveMode archiveModeOf(YcClient& client) { return client.system().base().archiveMode; }

Ref<KlArchiver> projectArchiver(YcClient& client) {
  const ArchiveMode mode = archiveModeOf(client);
  return newArchiver(client, mode == ArchiveMode::binary || mode == ArchiveMode::compressedBinary);
}

// Compressed chart objects are always text.
Ref<KlArchiver> chartObjectsArchiver(YcClient& client) {
  return newArchiver(client, archiveModeOf(client) == ArchiveMode::binary);
}

// For what shows a node or a link in one chart; null for all else.
const YcChart* chartOfPart(const KlObject& object) {
  if (object.isKindOf(YcStructNode::classId)) {
    return static_cast<const YcStructNode&>(object).getChart();
  }
  return object.isKindOf(YcChartLink::classId) ? static_cast<const YcChartLink&>(object).getChart()
                                               : nullptr;
}

// Also what can't be read without an object of another project: the entry of a dictionary for it,
// what shows a node in its chart, a bar's use of its layer, and a combination of its highlights.
bool isForeign(const YcProject& project, const KlObject& object) {
  if (const YcChart* const chart = chartOfPart(object)) return project.isForeign(*chart);
  if (object.isA() == YcLayerObj::classId) {
    return project.isForeign(static_cast<const YcLayerObj&>(object).getLayerDef());
  }
  if (object.isA() == YcCombiHilite::classId) {
    const auto parts = static_cast<const YcCombiHilite&>(object).getComponents();
    return std::ranges::all_of(parts, [&](YcHilite* part) { return project.isForeign(*part); });
  }
  const auto* const entry = kindCast<const KlObjectKeyAssociation>(&object);
  const KlObject* const key = entry ? entry->getKey() : nullptr;
  return project.isForeign(key ? *key : object);
}

void storeProject(YcClient& client, YcProject& project, const KlString& file) {
  const Ref<KlArchiver> archiver = projectArchiver(client);
  archiver->leavesOut = [&](const KlObject& object) { return isForeign(project, object); };
  const ArchiveMode mode = archiveModeOf(client);
  if (mode == ArchiveMode::compressedText || mode == ArchiveMode::compressedBinary) {
    archiver->openStore(file);
    archiver->startStore(&project);
    return archiver->finishStore();
  }
  archiver->openInternalFileStore(file, kProjectFile, KlArchiver::Existing::replace);
  archiver->startStore(&project);
  archiver->finishInternalFileStore();
}

// Areas are never stored: they leave the charts meanwhile. Nor is a chart stored as the page that
// an output has made of it.
void saveProject(YcClient& client, YcProject& project, const KlString& file) {
  const std::vector<YcChart*> charts = project.getCharts();
  for (YcChart* chart : charts) chart->output().endOutput();
  for (YcChart* chart : charts) resetAreas(*chart);
  const OnExit rebuild([&] {
    for (YcChart* chart : charts) rebuildAreaBandObjects(*chart);
  });
  storeProject(client, project, file);
}

// To the archiver, a file that lacks the set that is asked for is empty.
template <class Load>
auto loadOrRefuse(const Load& load) {
  try {
    return load();
  } catch (const KlError& error) {
    if (error.getErrorCode() == Result::emptyArchive) refuse(Result::nothingLoaded);
    throw;
  }
}

Handle loadProject(YcClient& client, const KlString& file) {
  const Ref<KlArchiver> archiver = projectArchiver(client);
  archiver->openInternalFileLoad(file, kProjectFile);
  const Ref<YcProject> project = loadOrRefuse([&] { return archiver->startLoad<YcProject>(); });
  archiver->finishLoad();
  for (const YcChart* chart : project->getCharts()) provideLinkLayouter(*chart);
  return enter(client, *project);
}

struct SavedGroup {
  ChartGroups flag;
  const char* name;
  std::optional<ChartObjects> objects;
};
constexpr SavedGroup kSavedGroups[] = {
    {ChartGroups::highlights, "YC_HLTS", ChartObjects::hilites},
    {ChartGroups::formats, "YC_FMTS", ChartObjects::formats},
    {ChartGroups::boxes, "YC_BOXES", ChartObjects::boxes},
    {ChartGroups::information, "YC_CHART_INFO", std::nullopt},
};

// Groups that are saved together form one set in the file, with the names of all of them.
std::string setNameOf(ChartGroups groups) {
  std::string name;
  for (const SavedGroup& group : kSavedGroups) {
    if (has(groups, group.flag)) name += (name.empty() ? "" : " ") + std::string(group.name);
  }
  if (name.empty()) refuse(Result::unknownMode);
  return name;
}

// A group that fails does not stop the others; the first failure is the result.
template <class Action>
int forEachGroup(ChartGroups groups, const Action& action) {
  int first = Result::ok;
  for (const SavedGroup& group : kSavedGroups) {
    if (!has(groups, group.flag)) continue;
    const int result = group.objects ? action(*group.objects) : Result::notSupported;
    if (first == Result::ok) first = result;
  }
  return first;
}

}  // namespace
}  // namespace api

using namespace api;

int ycSaveProject(YcClientId clientId, YcHandle project, YcText file, int32_t unused) {
  return command(__func__, clientId, {project, unused, file}, [&](YcClient& client) {
    saveProject(client, client.find<YcProject>(project), file);
  });
}

int ycLoadProject(YcClientId clientId, YcText file, int32_t unused, YcHandle* project) {
  return query(__func__, clientId, {file, unused, project},
               [&](YcClient& client) { put(project, loadProject(client, file)); });
}

int ycSaveChartObjects(YcClientId clientId, YcHandle handle, YcText file, int32_t groups) {
  return command(__func__, clientId, {handle, groups, file}, [&](YcClient& client) {
    YcChart& chart = client.find<YcChart>(handle);
    const Ref<KlArchiver> archiver = chartObjectsArchiver(client);
    archiver->openInternalFileStore(file, setNameOf(ChartGroups{groups}));
    const int result = forEachGroup(ChartGroups{groups}, [&](ChartObjects objects) {
      return storeChartObjects(chart, objects, *archiver), Result::ok;
    });
    archiver->finishInternalFileStore();
    return result;
  });
}

int ycLoadChartObjects(YcClientId clientId, YcHandle handle, YcText file, int32_t groups,
                       int32_t merge) {
  return command(__func__, clientId, {handle, groups, merge, file}, [&](YcClient& client) {
    YcChart& chart = client.find<YcChart>(handle);
    const Ref<KlArchiver> archiver = chartObjectsArchiver(client);
    archiver->openInternalFileLoad(file, setNameOf(ChartGroups{groups}));
    return forEachGroup(ChartGroups{groups}, [&](ChartObjects objects) {
      return loadOrRefuse([&] { return loadChartObjects(chart, objects, *archiver, merge != 0); });
    });
  });
}
