#include "app/views/picture.h"
#include "control/gantt/session.h"
#include "control/web/reply.h"

namespace gantt {

using namespace detail;

// Two frames: the events come at the end of the first, and their handlers may change the chart,
// replace the control or destroy the YcGantt.
std::string YcGantt::HandleRequest(const YcRequest& fields) {
  const std::shared_ptr<DnSessionContent> session = DnSessionContent::of(*this);
  WebPage& page = session->webPage();
  const Request request = readRequest(fields, page.id);
  const Outcome outcome =
      call(*this, [&](ActXBaseControl& control) { return runRequest(control, request); });

  ActXBaseControl& control = session->control();
  return control.run([&] {
    control.finishChanges();
    if (request.command != Request::Command::tooltip)
      page.keepPicture(renderPng(control.view(), Windows::shown));
    return writeReply(control, page.getImageUrl(), outcome);
  });
}

std::optional<std::string> YcGantt::HandleImageRequest(
    const YcRequest& query, const std::function<const YcGantt*(const std::string& id)>& find) {
  const auto id = query.find(WebPage::kKeyOfId);
  const YcGantt* const chart = id == query.end() ? nullptr : find(id->second);
  return chart ? DnSessionContent::of(*chart)->webPage().getPicture() : std::nullopt;
}

std::string YcGantt::ID() const { return DnSessionContent::of(*this)->webPage().id; }

void YcGantt::SetID(const std::string& id) {
  checkRange(!id.empty());
  DnSessionContent::of(*this)->webPage().id = id;
}

std::string YcGantt::ImagePageUrl() const {
  return DnSessionContent::of(*this)->webPage().imagePageUrl;
}

void YcGantt::SetImagePageUrl(const std::string& url) {
  DnSessionContent::of(*this)->webPage().imagePageUrl = url;
}

}  // namespace gantt
