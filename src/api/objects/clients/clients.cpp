// The life of clients, and the attributes of the engine as a whole.

#include "api/typed/clients.h"
#include "api/commands/object_kind.h"
#include "api/commands/system.h"
#include "api/commands/version.h"
#include "canvas/graphics_system.h"
#include "engine/core/project/project_system.h"
#include "foundation/core/memory_reserve.h"
#include "vocabulary/system.h"

namespace api {
namespace {

// The trace hangs on the one YcSystem, so the attributes below reach the same object whichever
// client calls.
CommandTrace& commandTrace() { return YcSystem::getSystem().trace; }

// The method that opens is a template argument, so that openOwnTrace can use CommandTrace::openOwn
// behind the same checks. The lock is tested first and ends the call quietly: while it is on, even
// an empty file name is not refused.
template <auto open = &CommandTrace::open>
void openTrace(YcClient& client, TraceFormat format, const KlString& fileName) {
  if (commandTrace().locked) return;
  if (fileName.isEmpty()) refuse(Result::emptyText);
  // The format is only judged here and not handed on to the method that opens.
  if (format == TraceFormat::binary) refuse(Result::notSupported);
  (commandTrace().*open)(client, fileName.toUtf8());
}

// A locked trace stays open, and the caller gets no error, just as in openTrace.
void closeTrace(YcClient& client) {
  if (!commandTrace().locked) commandTrace().close(client);
}

// With product P, name N, date D and build 7 the text is "P N D Build: 7.0" followed by a line
// break, which is part of what the caller receives.
KlString versionText(YcClient&) {
  return KlString(std::string(version::product) + ' ' + version::name + ' ' + version::date +
                  " Build: " + version::build + ".0\n");
}

// The lambdas that ignore their client act on the engine as a whole, while the member rows reach
// the calling client or its system. usesHandles can be set without error, but the value is dropped
// and reading gives true.
constexpr AttributeRows kSystemRows = attributes({
    gets<versionText>(SystemAttr::version),
    gets(SystemAttr::clientCount, [](YcClient&) { return YcSystem::getSystem().countClients(); }),
    sets<openTrace<>>(SystemAttr::openTrace),
    sets<closeTrace>(SystemAttr::closeTrace),
    value(
        SystemAttr::traceLocked, [](YcClient&, bool on) { commandTrace().locked = on; },
        [](YcClient&) { return commandTrace().locked.load(); })
        .onOff(),
    sets(SystemAttr::traceToDebugOutput,
         [](YcClient&, bool on) { commandTrace().setToDebugOutput(on); }),
    sets(SystemAttr::tracePerClient, [](YcClient&, bool on) { commandTrace().onePerClient = on; }),
    member<&YcClient::system, &YcCmdSystem::recordsOldValues>(SystemAttr::recordsOldValues).onOff(),
    member<&YcClient::system, &YcCmdSystem::base, &KlBaseSystem::reportAllErrors>(
        SystemAttr::reportsAllErrors)
        .onOff(),
    member<&YcClient::stored, &YcClient::Stored::graphics1518>(SystemAttr::stored1518).onOff(),
    gets(SystemAttr::alwaysZero, [](YcClient&) { return 0; }),
    value(
        SystemAttr::usesHandles, [](YcClient&) {}, [](YcClient&) { return true; })
        .onOff(),
});
// The chain ends here, so attributes from the client tables cannot be reached through the system
// functions.
constexpr Attributes kSystem{.rows = kSystemRows, .base = nullptr};

// Takes the palette of the target and not of the caller. The color functions below all go through
// here.
KlTGISystem& paletteOf(YcClientId target) { return KlTGISystem::of(&clientOf(target).system()); }

YcProjectSystem& hotRegionsOf(YcClientId target) {
  return YcProjectSystem::of(&clientOf(target).system());
}

// Shared by the getters for screen and printer colors, so that both hand out the parts in the same
// way.
void putColor(KlColor color, int32_t* red, int32_t* green, int32_t* blue) {
  put(red, color.red());
  put(green, color.green());
  put(blue, color.blue());
}

}  // namespace
}  // namespace api

using namespace api;

int api::openOwnTrace(YcClientId clientId, std::u16string_view fileName) {
  constexpr TraceFormat format = TraceFormat::text;
  // Named and listed like a call of ycSetSystemAttr with the openTrace attribute, although it is
  // entered by another way and opens with openOwn.
  return command(apart("ycSetSystemAttr"), clientId,
                 {int32_t{SystemAttr::openTrace}, int32_t(format), fileName},
                 [&](YcClient& client) {
                   openTrace<&CommandTrace::openOwn>(client, format, KlString(fileName));
                 });
}

// Not wrapped in a command, since there is no client yet under whose id it could run. The id is
// handed out last, after the client is set up.
int ycCreateClient(YcText name, YcText /*remark*/, int32_t option, YcClientId* clientId) {
  YcClient& client = YcSystem::getSystem().addClient(textOf(name));
  // An option of 0 or less leaves this off; 1 and anything above turns it on.
  KlTGISystem::of(&client.system()).lineSpacingFonts = option >= 1;
  put(clientId, client.id());
  return Result::ok;
}

int ycDeleteClient(YcClientId clientId, YcClientId target) {
  return command(blind(__func__), clientId, {target}, [&](YcClient&) {
    // A client that is being asked something is still in use further up the call stack, so
    // removing it now would pull it away from under that code.
    if (clientOf(target).isAsked()) refuse(Result::stillInUse);
    MemoryReserve reserve;
    // Declared after the reserve, so it is destroyed before it, and both last until removeClient
    // has returned.
    const MemoryReserve::Use untilItHasEnded(reserve);
    YcSystem::getSystem().removeClient(target);
  });
}

// Works on the calling client; there is no target as in ycSetClientAttr.
int ycSetSystemAttr(YcClientId clientId, int32_t attribute, int32_t value, YcText text) {
  return command(apart(__func__), clientId, {attribute, value, text}, [&](YcClient& client) {
    return kSystem.access(client, Call::toSet(client.system(), attribute, value, text));
  });
}

int ycGetSystemAttr(YcClientId clientId, int32_t attribute, int32_t* value, int32_t size,
                    char16_t* buffer) {
  const Outputs outputs{value, {size, buffer}};
  return query(blind(__func__), clientId, {attribute, &outputs}, [&](YcClient& client) {
    return kSystem.access(client, Call::toGet(client.system(), attribute, outputs));
  });
}

int ycValidateMode(YcClientId clientId, int32_t mode) {
  // Comes before the query, so while any client is busy the mode is not judged at all and the
  // answer is ok.
  if (YcSystem::getSystem().isAnyClientBusy()) return Result::ok;
  return query(__func__, clientId, {mode}, [&](YcClient&) {
    // Both ends count as known. If the signals ran from 3 to 5, then 3, 4 and 5 would pass while 2
    // and 6 would give unknownAttribute. A gap in the numbering would not be noticed.
    const bool isKnown = Signal::first <= Signal{mode} && Signal{mode} <= Signal::last;
    return isKnown ? Result::ok : Result::unknownAttribute;
  });
}

int ycSetClientHotRegion(YcClientId clientId, YcClientId target, int32_t schema, int32_t region,
                         int32_t action) {
  return command(__func__, clientId, {target, schema, region, action}, [&](YcClient&) {
    hotRegionsOf(target).setHotRegionAction(schema, region, action);
  });
}

int ycGetClientHotRegion(YcClientId clientId, YcClientId target, int32_t schema, int32_t region,
                         int32_t* action) {
  return query(__func__, clientId, {target, schema, region, action}, [&](YcClient&) {
    put(action, hotRegionsOf(target).getHotRegionAction(schema, region));
  });
}

int ycSetRGBValues(YcClientId clientId, YcClientId target, int32_t index, int32_t red,
                   int32_t green, int32_t blue) {
  return command(__func__, clientId, {target, index, red, green, blue}, [&](YcClient&) {
    paletteOf(target).setColorAtIndex(index, {red, green, blue});
  });
}

int ycGetRGBValues(YcClientId clientId, YcClientId target, int32_t index, int32_t* red,
                   int32_t* green, int32_t* blue) {
  return query(__func__, clientId, {target, index, red, green, blue}, [&](YcClient&) {
    putColor(paletteOf(target).getColorAtIndex(index), red, green, blue);
  });
}

int ycSetPrinterRGBValues(YcClientId clientId, YcClientId target, int32_t index, int32_t red,
                          int32_t green, int32_t blue) {
  return command(__func__, clientId, {target, index, red, green, blue}, [&](YcClient&) {
    KlTGISystem& palette = paletteOf(target);
    palette.setPrintColorAtIndex(index, {red, green, blue});
    // Setting a single print color also raises the flag for print colors as a whole. Reading them
    // does not touch it.
    palette.setPrintColorsFlag(true);
  });
}

int ycGetPrinterRGBValues(YcClientId clientId, YcClientId target, int32_t index, int32_t* red,
                          int32_t* green, int32_t* blue) {
  return query(__func__, clientId, {target, index, red, green, blue}, [&](YcClient&) {
    const auto color = paletteOf(target).getPrintColorAtIndex(index);
    // A print color can be absent, unlike a screen color. Refusing before putColor leaves the
    // three outputs unchanged.
    if (!color) refuse(Result::noSuchColor);
    putColor(*color, red, green, blue);
  });
}
