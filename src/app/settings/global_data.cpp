/*
 * Keeps everything that the holders of one control share in a single Control, which a holder with
 * a master reaches through the same shared pointer. initialize() first settles which configuration
 * applies, then reads the three records of settings and last sets up the engine's client, whose
 * colour indexes depend on the configuration's text. The client can also be made earlier, on first
 * request. The file functions turn names into paths and decide which pictures may be named, while
 * the registered handlers are walked whenever a question or a change concerns the elements they
 * refer to.
 */
#include "app/settings/global_data.h"

#include <algorithm>
#include <map>
#include <optional>

#include "app/base/files/dir_manager.h"
#include "app/base/files/file_tools.h"
#include "app/base/texts/path_text.h"
#include "app/base/texts/resource_list.h"
#include "app/elements/handler.h"
#include "app/settings/client.h"
#include "app/settings/graphic_attributes.h"
#include "app/settings/graphics_cache.h"
#include "app/settings/master_settings.h"
#include "app/settings/print/print_control.h"
#include "app/settings/settings_data.h"
#include "app/settings/text_entries.h"

namespace app {
namespace {

constexpr TextView kRegistrationFile = u"gantt.ini";
constexpr TextView kSupplyTextsKey = u"EnableSupplyTextEntryEvent";

// The first of the built-in texts that hold the words for each type of elements.
constexpr std::pair<ElementType, int> kKeywordLists[] = {
    {ElementType::layer, 14751},
    {ElementType::calendar, 14761},
    {ElementType::nodeFormat, 14811},
    {ElementType::nodeAppearance, 14741},
    {ElementType::boxFormat, 14801},
    {ElementType::timeScale, 14791},
    {ElementType::table, 14781},
    {ElementType::map, 14721},
    {ElementType::dateLine, 14771},
    {ElementType::filter, 14731},
    {ElementType::box, 14711},
    {ElementType::mapEntry, 14821},
    {ElementType::layerFormat, 14831},
    {ElementType::linkFormat, 14853},
    {ElementType::linkAppearance, 14860},
    {ElementType::histogram, 14867},
    {ElementType::curve, 14874},
    {ElementType::numericScale, 14881},
    {ElementType::ribbon, 14895},
    {ElementType::section, 14902},
    {ElementType::lineGrid, 14923},
    {ElementType::calendarGrid, 14930},
    {ElementType::shift, 14937},
    {ElementType::interval, 14944},
    {ElementType::tableFormat, 14951},
    {ElementType::tableRow, 14958},
    {ElementType::column, 14965},
    {ElementType::dataTable, 14972},
    {ElementType::dataTableField, 14979},
    {ElementType::hierarchy, 14986},
    {ElementType::groupingLevel, 14993},
    {ElementType::lineFormat, 14909},
    {ElementType::rowAppearance, 14916},
    {ElementType::calendarProfile, 14888},
    {ElementType::titleFormat, 14846},
    {ElementType::updateBehavior, 14839},
};

// A type without words of its own is just an element.
TextView wordForAnyElement(int index) {
  constexpr TextView kWords[] = {u"{Element};Element", u"{element};element", u"{Elements};Elements",
                                 u"{elements};elements"};
  // Four words exist, so an index of 4 or more gives an empty text instead of reading past the
  // array.
  return index < std::ssize(kWords) ? kWords[index] : TextView();
}

// The words that depend on the gender of an element's name.
int keywordListOfGender(TextView gender) {
  constexpr int kFeminine = 14660;
  constexpr int kMasculine = 14677;
  constexpr int kNeuter = 14694;
  // Whatever is neither "F" nor "M", an empty text included, gets the neuter words.
  return gender == u"F" ? kFeminine : gender == u"M" ? kMasculine : kNeuter;
}

// An absolute name would replace the folder altogether, as is usual when filesystem paths are
// joined. Callers therefore reach this only after isPathRelative() has accepted the name.
Text joinPath(TextView folder, TextView name) { return fromPath(toPath(folder) / toPath(name)); }

}  // namespace

// They end from the last to the first.
struct RyGlobalDataHolder::Control {
  // This runs while the first holder is still being constructed and its control_ isn't set yet.
  // The constructors of these members may keep the holder, but must not ask it for anything that
  // lives in Control.
  explicit Control(RyGlobalDataHolder& holder)
      : root(holder),
        settings(&holder),
        graphicAttributes(&holder),
        masterSettings(holder),
        printControl(holder) {}

  // Visits those that are registered now, as far as they still are when their turn comes.
  void forEachHandler(const std::function<void(RyHandler&)>& visit) const {
    // The walk goes over a copy, because a visit may add or remove handlers and so invalidate the
    // iterators of the vector itself. The check before each visit skips a handler that an earlier
    // visit removed; one that was added meanwhile has to wait for the next walk.
    for (RyHandler* handler : std::vector(handlers)) {
      if (std::ranges::count(handlers, handler) > 0) visit(*handler);
    }
  }

  // The holder that made this object. The client is always made on it, even when a holder with a
  // master is the first to ask.
  RyGlobalDataHolder& root;
  RySettingsData settings;
  RyGraphicAttributesData graphicAttributes;
  RyMasterSettingsData masterSettings;
  std::unique_ptr<RyClient> client;
  // Made on the client, so it must stay declared below it: that way it ends first.
  std::unique_ptr<GfSystem> system;
  RyPrintControl printControl;
  GraphicsCache graphics;

  RyInterface* savedInterface = nullptr;
  std::vector<RelationshipName> relationships;
  Text filePath;
  std::filesystem::path visitorFolder;
  std::set<PictureField> pictureFields;
  // Not owned, and without duplicates. A handler has to be removed before it ends, or the next
  // walk would call a dead object.
  std::vector<RyHandler*> handlers;
  Text lastErrorMessage;
  // Filled type by type on demand. A map keeps its entries in place, so a list that was handed out
  // by reference stays valid while those of other types are added.
  std::map<ElementType, KlBAListItemObList> keywords;
};

// The master's own Control is taken over, so a holder made on a holder that has a master itself
// still shares the first one's.
RyGlobalDataHolder::RyGlobalDataHolder(RyGlobalDataHolder* master)
    : KlBAGlobalDataHolder(master),
      control_(master ? master->control_ : std::make_shared<Control>(*this)) {}

RyGlobalDataHolder::~RyGlobalDataHolder() = default;

void RyGlobalDataHolder::initialize() {
  if (getMasterGlobalDataHolder()) return;
  // A handler that was set before, or by an earlier call, is kept.
  if (!getTextEntryHandler()) {
    setTextEntryHandler(std::make_unique<RyTextEntryHandler>(getCurrentView()));
  }
  // The registered file is only a fallback: it is taken when no name is set and the configuration
  // loaded under the empty name holds nothing. The name has to be settled here, before the base
  // class and the records go to work.
  if (getConfigurationName().empty() && loadConfigurationFile({})->ini.isEmpty()) {
    setConfigurationName(KlBAIniFile::getRegisteredIniFileName(kRegistrationFile));
  }
  KlBAGlobalDataHolder::initialize();

  KlBAIniFile ini(*this);
  getMasterSettingsData().readAll(ini, MasterSettingsGroup::control);
  getGraphicAttributesData().readSettings(ini);
  getSettingsData().readSettings(ini);
  // readBool() is given just a key, so the section must be chosen first. A missing key leaves the
  // event off.
  ini.setSection(u"Settings");
  getTextEntryHandler()->setEnableSupplyTextEventFlag(ini.readBool(kSupplyTextsKey, false));

  // Called outright, since getGfClient() does so only while there is no client. On a second
  // initialize() the client is kept, but the colours of the present configuration still have to be
  // registered with it.
  initObjectLayer();
  getGfClient().updateAttributes(RyClient::BaseYear::updated);
}

void RyGlobalDataHolder::initObjectLayer() {
  // Client and system are made together and once; a later call runs only the steps below. Until
  // the new client is stored, getGfClient() would end up here again, so the client's constructor
  // must not call it.
  if (!control_->client) {
    control_->client = std::make_unique<RyClient>(control_->root);
    control_->system = std::make_unique<GfSystem>(*control_->client);
  }
  RyClient& client = *control_->client;
  client.set(ClientAttr::reportsAllErrors, true);
  client.showErrorMessages(true);
  client.loadColorMapping();
  registerConfiguredColors();
}

// Their order in the configuration fixes their indexes, whichever element is read first. Of an ARGB
// colour the inner "RGB(…)" counts too.
void RyGlobalDataHolder::registerConfiguredColors() {
  // Has to live until the end of the loop, because the pieces that are passed on are views into
  // it.
  const Text contents = writeConfigurationContentsIntoMemory(getConfigurationName());
  const TextView text = contents;
  std::size_t end = 0;
  for (std::size_t at = text.find(u"RGB"); at != text.npos; at = text.find(u"RGB", at + 1)) {
    // An end found for an earlier hit is kept while it lies beyond this one, since no bracket or
    // line break can come between them. That spares a second search over the same stretch.
    if (end <= at) end = text.find_first_of(u")\n", at);
    if (end == text.npos) return;
    // The line ended before the bracket closed, so this is no complete colour. The search goes on
    // behind it.
    if (text[end] != u')') continue;
    const auto enterFrom = [&](std::size_t start) {
      control_->client->getColorIndex(text.substr(start, end + 1 - start));
    };
    // For "ARGB(255,1,2,3)" the hit is at 1, behind the "A". First the whole text is entered, then
    // "RGB(255,1,2,3)", and that order decides which gets its index first. The test for 0 keeps a
    // hit at the very start from looking at a character before the text.
    if (at > 0 && text[at - 1] == u'A') enterFrom(at - 1);
    enterFrom(at);
  }
}

void RyGlobalDataHolder::enableSupplyTextEvent(bool on) {
  // Needs a text entry handler, so call it after initialize() or after setting one.
  getTextEntryHandler()->setEnableSupplyTextEventFlag(on);
  // Written at once to the section and key that initialize() reads; writeSettings() doesn't cover
  // this flag.
  KlBAIniFile ini(*this);
  ini.setSection(u"Settings");
  ini.writeBool(kSupplyTextsKey, on);
}

void RyGlobalDataHolder::writeSettings() {
  KlBAIniFile ini(*this);
  getMasterSettingsData().writeSettings(ini);
  getGraphicAttributesData().writeSettings(ini);
  getSettingsData().writeSettings(ini);
}

RyClient& RyGlobalDataHolder::getGfClient() {
  if (!control_->client) initObjectLayer();
  return *control_->client;
}

GfSystem& RyGlobalDataHolder::getGfSystem() {
  if (!control_->system) initObjectLayer();
  return *control_->system;
}

// A const holder still gives out a record that can be changed, because only the pointer to Control
// is const, not what it points to.
RySettingsData& RyGlobalDataHolder::getSettingsData() const { return control_->settings; }

RyGraphicAttributesData& RyGlobalDataHolder::getGraphicAttributesData() const {
  return control_->graphicAttributes;
}

RyMasterSettingsData& RyGlobalDataHolder::getMasterSettingsData() const {
  return control_->masterSettings;
}

RyPrintControl& RyGlobalDataHolder::getPrintControl() const { return control_->printControl; }

RyInterface* RyGlobalDataHolder::getSavedInterface() const { return control_->savedInterface; }

void RyGlobalDataHolder::setSavedInterface(RyInterface* dataInterface) {
  control_->savedInterface = dataInterface;
}

const std::vector<RelationshipName>& RyGlobalDataHolder::getRelationships() const {
  return control_->relationships;
}

void RyGlobalDataHolder::setRelationships(std::vector<RelationshipName> relationships) {
  control_->relationships = std::move(relationships);
}

// Files and pictures

const Text& RyGlobalDataHolder::getFilePath() const { return control_->filePath; }
void RyGlobalDataHolder::setFilePath(TextView folder) { control_->filePath = folder; }

Text RyGlobalDataHolder::getAbsoluteFilePath(TextView name, FileCheck check) {
  Text path(name);
  if (path.empty() || KlBATool::isValidURL(path)) return path;
  if (KlBATool::isPathRelative(path)) path = findRelativeFile(path, check);
  if (check == FileCheck::none || KlBADirManager::checkFileExistence(path)) return path;

  // Without a view nobody is told, but the answer is empty all the same.
  if (getCurrentView()) KlBAMessenger::showError(formatText(u"File \"%s\" not found!", {name}));
  return {};
}

// With FileCheck::none the first folder is the answer as soon as it is set, whether the file is
// there or not. With mustExist the search moves on past a folder that lacks it.
Text RyGlobalDataHolder::findRelativeFile(TextView name, FileCheck check) {
  if (!getFilePath().empty()) {
    Text path = joinPath(getFilePath(), name);
    if (check == FileCheck::none || KlBADirManager::checkFileExistence(path)) return path;
  }
  const bool isHere = KlBADirManager::checkFileExistence(name);
  // The install directory is the last resort and isn't looked into, so a caller that needs an
  // existing file has to test the result.
  return joinPath(isHere ? KlBADirManager::getCurrentDirectory(false) : getInstallDirectory(false),
                  name);
}

void RyGlobalDataHolder::setVisitorFolder(std::filesystem::path folder) {
  control_->visitorFolder = std::move(folder);
}

bool RyGlobalDataHolder::isOpenToVisitors(TextView picture) {
  namespace fs = std::filesystem;
  if (picture.empty() || isImageResource(picture)) return true;
  Text name(picture);
  if (control_->visitorFolder.empty() || KlBATool::isValidURL(name)) return false;
  if (KlBATool::isPathRelative(name)) name = findRelativeFile(name, FileCheck::mustExist);
  std::error_code failed;
  // Both paths are made canonical, which resolves ".." and symbolic links, so they are compared by
  // where they really lead. It fails for a path that doesn't exist, and the answer is then no.
  const fs::path folder = fs::canonical(control_->visitorFolder, failed);
  if (failed) return false;
  const fs::path file = fs::canonical(toPath(name), failed);
  // The comparison goes by whole path elements, not by characters, and the folder has to be used
  // up. With the folder /srv/pics, /srv/pics/a/b.png passes, while /srv/pics2/b.png differs at
  // "pics2".
  return !failed && fs::is_regular_file(file, failed) &&
         std::ranges::mismatch(folder, file).in1 == folder.end();
}

bool RyGlobalDataHolder::isOpenInRecords(TextView picture) {
  return picture.find_first_of(u"/\\") == picture.npos || isOpenToVisitors(picture);
}

bool RyGlobalDataHolder::isNoPictureName(TextView text) {
  constexpr std::size_t kShortestEnding = 4;  // ".png"
  Text name(text);
  if (KlBATool::isValidURL(name) || !KlBATool::isPathRelative(name)) return false;
  // The extension includes its dot. "Kitchen/Bath" has none and "plan.v2" ends in the three
  // characters ".v2", so both may be texts, whereas ".png" has four. A name with ".." is never
  // taken for a mere text, and neither is one that leads to an existing file.
  return toPath(name).extension().native().size() < kShortestEnding &&
         name.find(u"..") == name.npos &&
         !KlBADirManager::checkFileExistence(findRelativeFile(name, FileCheck::mustExist));
}

std::set<PictureField>& RyGlobalDataHolder::pictureFields() const {
  return control_->pictureFields;
}

void RyGlobalDataHolder::leaveOutPictures() { control_->graphics.leaveOutFiles(); }

GfInclGraphic* RyGlobalDataHolder::getInclGraphic(GfObject& owner, TextView name) {
  using Transparency = GraphicsCache::Transparency;
  const bool detects = getGraphicAttributesData().getCHABitmapTransparencyAutoDetect();
  return control_->graphics.get(owner, name,
                                detects ? Transparency::ofFirstPixel : Transparency::asStored);
}

int RyGlobalDataHolder::getPictureVersion(TextView name) {
  if (isImageResource(name)) return 0;
  // FileCheck::none keeps a missing file from being reported to the user just because its version
  // was asked for.
  return GraphicsCache::versionOf(getAbsoluteFilePath(trimLeft(name), FileCheck::none));
}

std::size_t RyGlobalDataHolder::countGraphics() const { return control_->graphics.size(); }

void RyGlobalDataHolder::releaseUnusedGraphics() { control_->graphics.releaseUnused(); }

void RyGlobalDataHolder::defineImageResource(TextView name, const platform::Bitmap* picture) {
  control_->graphics.defineImage(name, picture);
}

bool RyGlobalDataHolder::isImageResource(TextView name) const {
  return control_->graphics.hasImage(name);
}

// Handlers

void RyGlobalDataHolder::addHandler(RyHandler& handler) {
  // Adding a handler twice has no effect, so one removal is enough.
  if (std::ranges::count(control_->handlers, &handler) == 0) control_->handlers.push_back(&handler);
}

void RyGlobalDataHolder::removeHandler(RyHandler& handler) {
  std::erase(control_->handlers, &handler);
}

void RyGlobalDataHolder::handleRefElementUsage(KlBAElementUsageDescriptor& usage,
                                               UsageMessage message,
                                               std::span<const RyHandler* const> except) {
  control_->forEachHandler([&](RyHandler& handler) {
    // The first answer ends the questioning: later handlers are still visited but not asked. A
    // usage that stays unanswered reaches each of them that isn't in except.
    if (!isAnswered(usage) && std::ranges::count(except, &handler) == 0) {
      handler.handleElementUsage(usage);
    }
  });
  // Without an answer the message of an earlier check stays as it was.
  if (!isAnswered(usage)) return;
  control_->lastErrorMessage = describeUse(usage);
  if (message == UsageMessage::shown) KlBAMessenger::showError(control_->lastErrorMessage);
}

Text RyGlobalDataHolder::describeUse(const KlBAElementUsageDescriptor& usage) {
  constexpr int kElementIsUsed = 14616;
  constexpr int kElementWord = 14634;
  const auto textAbout = [this](ElementType type, int id) {
    return KlBATool::loadStringWithKeywordReplacements(id,
                                                       &getOrCreateKeywordReplacementsList(type));
  };
  using User = KlBAElementUsageDescriptor::User;
  // The last entry of the path is named as the user. An empty path gives the type none, which has
  // no word list, so the message speaks of just an element without a name.
  const User user = usage.path.empty() ? User{ElementType::none, {}} : usage.path.back();
  return formatText(textAbout(usage.elementType, kElementIsUsed),
                    {usage.name, textAbout(user.elementType, kElementWord), user.name});
}

const Text& RyGlobalDataHolder::getLastErrorMessageString() const {
  return control_->lastErrorMessage;
}

void RyGlobalDataHolder::setLastErrorMessageString(TextView message) {
  control_->lastErrorMessage = message;
}

bool RyGlobalDataHolder::isFieldReferredTo(int field) const {
  return std::ranges::any_of(
      control_->handlers, [&](const RyHandler* handler) { return handler->refersToField(field); });
}

void RyGlobalDataHolder::invalidateReferenceElements(ElementType type) {
  control_->forEachHandler(
      [type](RyHandler& handler) { handler.invalidateReferenceElements(type); });
}

void RyGlobalDataHolder::convertDataFieldReferences(const DataFieldNames& tables,
                                                    FieldConversion direction) {
  control_->forEachHandler(
      [&](RyHandler& handler) { handler.convertDataFieldReferences(tables, direction); });
}

const KlBAListItemObList& RyGlobalDataHolder::getOrCreateKeywordReplacementsList(ElementType type) {
  const auto* source = std::ranges::find(kKeywordLists, type, &std::pair<ElementType, int>::first);
  // This makes an empty list for a type that is asked for the first time. Empty means not read
  // yet, so a filled list is returned as it is.
  KlBAListItemObList& list = control_->keywords[type];
  if (list.isEmpty() && source == std::end(kKeywordLists)) {
    KlBAObListReader::readFromResource(list, 0, {}, wordForAnyElement);
  } else if (list.isEmpty()) {
    KlBAObListReader::readFromResource(list, source->second);
    // The second text of the first entry tells the gender. For a layer, list 14751 is read first;
    // if that text is "F", list 14660 follows into the same list. If nothing was read, there is no
    // gender to go by and the list stays empty.
    if (const KlBAListItemObject* first = list.getObjectByIndex(0)) {
      KlBAObListReader::readFromResource(list, keywordListOfGender(first->getSecondText()));
    }
  }
  return list;
}

}  // namespace app
