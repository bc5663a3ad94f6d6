/*
 * Opens a session with the engine, closes it, and handles what concerns the session as a whole:
 * errors, wrappers found by handle, project files and system attributes. An error travels from the
 * engine to a static callback, which reads the client's number from the message, fetches the
 * wrapper's address from that client's user value and passes the text to setLastError. The guards
 * change a setting for the length of a scope and put it back afterwards, so they must end in
 * reverse order.
 */
#include "wrapper/core/client.h"

#include <algorithm>

#include "api/typed/clients.h"
#include "wrapper/chart.h"
#include "wrapper/core/family.h"
#include "wrapper/data.h"
#include "wrapper/project.h"
#include "wrapper/view.h"

namespace wrapper {
namespace {

// There is no create function here, because making a client takes other arguments; the constructor
// does it and hands the id to becomeClient.
constexpr Family kClients{.type = ObjectType::client,
                          .remove = ycDeleteClient,
                          .set = ycSetClientAttr,
                          .get = ycGetClientAttr,
                          .setPointer = ycSetClientPtrAttr,
                          .getPointer = ycGetClientPtrAttr};

// The system functions take no object handle, so the lambdas leave it out, and needsNoHandle makes
// a wrapper with handle 0 usable.
constexpr Family kSystem{
    .write =
        [](YcClientId client, Handle, const Access& access) {
          return ycSetSystemAttr(client, access.id, access.value, access.text.c_str());
        },
    .read =
        [](YcClientId client, Handle, Access& access, Buffer buffer) {
          return ycGetSystemAttr(client, access.id, &access.value, buffer.size, buffer.units);
        },
    .needsNoHandle = true};

// The digits that a text starts with.
int32_t leadingNumber(TextView text) {
  // Nine digits reach 999999999 at most, which fits an int32_t. The text "12)" gives 12, and one
  // that starts with no digit gives 0.
  constexpr std::size_t kMostDigits = 9;
  int32_t number = 0;
  for (const char16_t digit : text.substr(0, kMostDigits)) {
    if (digit < u'0' || digit > u'9') break;
    number = 10 * number + (digit - u'0');
  }
  return number;
}

}  // namespace

GfClient::GfClient(TextView name, TextView remark, int32_t option) : Typed(kClients) {
  YcClientId id = 0;
  ycCreateClient(Text(name).c_str(), Text(remark).c_str(), option, &id);
  // The id must be in place before attributes are set, as a write without a handle is refused. The
  // user value then comes before the error handler, which needs it to find this wrapper.
  becomeClient(*this, id);
  set(ClientAttr::interfaceVersion, kCurrentInterface);
  set(ObjectAttr::userValue, this);
  set(ClientAttr::dropsLeastBandWidth, true);
  set(ClientAttr::errorHandler, &onEngineError);
  set(ClientAttr::reportsAllErrors, true);
}

GfClient::~GfClient() {
  set(ClientAttr::errorHandler, nullptr);  // overrides of setLastError have gone already
  // Ending has to happen here and not in the base destructor, because it uses the table of
  // wrappers and the kept types, which are gone by then.
  end();
}

// The engine ends each message with the number of the client.
int32_t GfClient::onEngineError(int32_t code, char16_t* message) {
  constexpr TextView kMark = u"(Client #";
  const TextView text = message;
  // The last mark counts, since the message itself might contain the same words. "Bad value
  // (Client #3)" gives client 3 and the text "Bad value ".
  const std::size_t mark = text.rfind(kMark);
  if (mark == text.npos) return code;
  const YcClientId id = leadingNumber(text.substr(mark + kMark.size()));
  int64_t address = 0;
  ycGetClientPtrAttr(id, id, ObjectAttr::userValue, &address);
  auto* const client = reinterpret_cast<GfClient*>(address);
  // A short buffer is passed over only while readText is going to try again with a larger one.
  if (!client || (code == Result::bufferTooSmall && client->expectsShortBuffer_)) return code;
  client->setLastError(code, text.substr(0, mark));
  return code;
}

void GfClient::setLastError(int32_t code, TextView text) {
  lastErrorCode_ = code;
  lastErrorText_ = text;
}

// The functions for objects of any kind know no clients.
int GfClient::write(Access& access) {
  // With no family named, the base class falls back on this wrapper's own, which has the client
  // functions.
  if (access.family == &kAnyObject) access.family = nullptr;
  return GfObject::write(access);
}

int GfClient::read(Access& access) const {
  if (access.family == &kAnyObject) access.family = nullptr;
  return GfObject::read(access);
}

GfObject* GfClient::getObjectByHandle(Handle handle) const {
  return wrappers_.find(static_cast<uint32_t>(handle), [handle](const GfObject& wrapper) {
    return wrapper.getHandle() == handle;
  });
}

bool GfClient::keeps(ObjectType type) const {
  return std::ranges::find(keptTypes_, type) != keptTypes_.end();
}

void GfClient::noteContext(int context) {
  // The old maximum is the lower bound, so the value never falls: after 2, a context of 1 leaves
  // it at 2. Contexts beyond the last are cut to the last.
  highestContext_ = std::clamp(context, highestContext_, GfDCUser::kContexts - 1);
}

std::unique_ptr<GfProject> GfClient::loadProject(TextView fileName) {
  Handle project = 0;
  call(ycLoadProject, Text(fileName).c_str(), 0, &project);
  return project != 0 ? GfProject::ofLoaded(*this, project) : nullptr;
}

int GfClient::saveProject(const GfProject& project, TextView fileName) {
  return callForFile(ycSaveProject, project.getHandle(), Text(fileName).c_str(), 0);
}

int GfClient::setRGBValues(int32_t index, Rgb color) {
  return call(ycSetRGBValues, getHandle(), index, color.red, color.green, color.blue);
}

int32_t GfClient::getHotRegion(int32_t schema, int32_t region) const {
  int32_t action = 0;
  call(ycGetClientHotRegion, getHandle(), schema, region, &action);
  return action;
}

// Guards

KeepEngineObjects::KeepEngineObjects(GfClient& client, std::initializer_list<ObjectType> types)
    : kept_(client.keptTypes_), before_(kept_.size()) {
  // Types may occur twice. An inner guard that repeats one cuts off just its own entries, so the
  // outer guard still holds: from size 1, adding two makes 3, and the end goes back to 1.
  kept_.insert(kept_.end(), types);
}

QuietErrors::QuietErrors(GfClient& client) : client_(client.getHandle()) {
  // The old setting is read before it is changed, so an inner guard restores "off" and the
  // outermost one what was there at first.
  ycGetClientAttr(client_, client_, ClientAttr::reportsAllErrors, &before_);
  ycSetClientAttr(client_, client_, ClientAttr::reportsAllErrors, false);
}

QuietErrors::~QuietErrors() {
  ycSetClientAttr(client_, client_, ClientAttr::reportsAllErrors, before_);
}

TimeModeGuard::TimeModeGuard(GfClient* client, bool asText) : client_(nullptr) {
  if (!client) return;
  const TimeMode before = client->get(ClientAttr::timeMode);
  const TimeMode wanted = asText ? TimeMode::text : TimeMode::seconds;
  // client_ stays null when nothing was changed, and the destructor then does nothing.
  if (before == wanted) return;
  client->set(ClientAttr::timeMode, wanted);
  client_ = client;
  before_ = static_cast<int32_t>(before);
}

TimeModeGuard::~TimeModeGuard() {
  if (client_) client_->set(ClientAttr::timeMode, TimeMode{before_});
}

// The system

GfSystem::GfSystem(GfClient& client) : Typed(kSystem, client) {}

int GfSystem::traceOwnCalls(TextView fileName) { return call(api::openOwnTrace, fileName); }

int GfSystem::copyObjectAttr(const GfObject& source, GfObject& target) {
  if (source.getHandle() == 0 || target.getHandle() == 0) return Result::wrongObject;
  return call(ycCopyObjectAttr, source.getHandle(), target.getHandle());
}

GfObject* GfSystem::findByKey(const GfObject& holder, ObjectType type, void* key) const {
  Handle found = 0;
  call(ycGetHandleFromSystem, holder.getHandle(), static_cast<int32_t>(type), key, &found);
  return wrapperOf(found);
}

// The engine reads the key as its table has them, so each is padded to pass for the other.
GfObject* GfSystem::getObjectByID(const GfObject& holder, ObjectType type, TextView name) const {
  // With the text's own terminator, even an empty name has two zero units, the four bytes that
  // reading a number takes.
  Text key = Text(name) + u'\0';
  return findByKey(holder, type, key.data());
}

GfObject* GfSystem::getObjectByID(const GfObject& holder, ObjectType type, int32_t number) const {
  // The second element ends the key for a table that reads it as text, even when no half of the
  // number is zero.
  int32_t key[2] = {number, 0};
  return findByKey(holder, type, key);
}

}  // namespace wrapper
