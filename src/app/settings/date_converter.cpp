/*
 * Converts between the engine's seconds and text by setting one attribute of a single engine time
 * and reading another. Each successful conversion replaces the time held, so getSeconds() answers
 * for the latest one.
 */
#include "app/settings/date_converter.h"

#include <stdexcept>

#include "app/settings/client.h"
#include "wrapper/project.h"

namespace app::RyTool {
namespace {

const GfProject& projectFor(const GfObject& context) {
  if (const auto* project = dynamic_cast<const GfProject*>(&context)) return *project;
  // A context that isn't itself a project has to belong to a RyClient, which lends its conversion
  // project.
  const auto* client = dynamic_cast<const RyClient*>(context.getClient());
  if (!client) throw std::invalid_argument("a date needs a project, or the client of a control");
  return client->getConversionProject();
}

decltype(TimeAttr::seconds)& attributeOf(Seconds kind) {
  return kind == Seconds::engine ? TimeAttr::seconds : TimeAttr::localSeconds;
}

}  // namespace

DateConverter::DateConverter(const GfObject& context)
    : GfTime(projectFor(context), TimeKind::moment) {}

bool DateConverter::setSeconds(uint32_t seconds, Seconds kind) {
  // 0 means no date and is turned away before set(), so the time held until then stays.
  return seconds != 0 && set(attributeOf(kind), seconds) == Result::ok;
}

uint32_t DateConverter::getSeconds(Seconds kind) const { return get(attributeOf(kind)); }

Text DateConverter::toText(uint32_t seconds) {
  return setSeconds(seconds) ? get(TimeAttr::text) : Text();
}

uint32_t DateConverter::toSeconds(TextView text) {
  return !text.empty() && set(TimeAttr::text, text) == Result::ok ? getSeconds() : 0;
}

}  // namespace app::RyTool
