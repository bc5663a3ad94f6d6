#include "routes.h"

#include <algorithm>
#include <charconv>
#include <iostream>

#include "http_server.h"
#include "visitors.h"

namespace serve {
namespace {

using namespace gantt;
using httplib::Request;
using httplib::Response;

constexpr int kLargestSide = 4096;

enum Status {
  kNoContent = 204,
  kBadRequest = 400,
  kForbidden = 403,
  kNotFound = 404,
  kGone = 410,
  kTooLarge = 413,
  kInternalError = 500,
  kUnavailable = 503,
};

struct Refusal {
  Status status;
};

struct File {
  const char* path;
  const char* type;
  const char* content;
};

constexpr File kFiles[] = {
    {
        "/",
        "text/html; charset=utf-8",
#include "page/index.html.inc"
    },
    {
        "/page.css",
        "text/css; charset=utf-8",
#include "page/page.css.inc"
    },
    {
        "/page.js",
        "text/javascript; charset=utf-8",
#include "page/page.js.inc"
    },
    {
        "/icon.svg",
        "image/svg+xml",
#include "page/icon.svg.inc"
    },
};

// Who may ask

// A foreign Host is a name that somebody has pointed at this machine, and a foreign Origin is
// another site's page.
bool isOwn(const Request& request, std::vector<std::string> origins) {
  // It may listen on all addresses of the machine.
  origins.push_back(originOf(request.local_addr, request.local_port));
  return std::ranges::any_of(origins, [&](const std::string& origin) {
    return origin.ends_with("://" + request.get_header_value("Host")) &&
           (request.method != "POST" || request.get_header_value("Origin") == origin);
  });
}

std::shared_ptr<Visitor> findVisitor(Visitors& visitors, const Request& request) {
  constexpr std::string_view kName = "; visitor=";
  const std::string cookies = "; " + request.get_header_value("Cookie");
  const std::size_t name = cookies.find(kName);
  if (name == std::string::npos) return nullptr;
  const std::size_t start = name + kName.size();
  return visitors.find(cookies.substr(start, cookies.find(';', start) - start),
                       std::chrono::steady_clock::now());
}

std::shared_ptr<Visitor> visitorOf(Visitors& visitors, const Request& request) {
  std::shared_ptr<Visitor> visitor = findVisitor(visitors, request);
  if (!visitor) throw Refusal{kGone};
  return visitor;
}

// What is asked

// The library's own reading takes only 8 KiB of a form, and has no limit for a body that comes in
// chunks or compressed.
YcRequest readForm(const Request& request, const httplib::ContentReader& read) {
  if (request.is_multipart_form_data()) throw Refusal{kBadRequest};
  std::string body;
  const bool whole = read([&](const char* bytes, std::size_t count) {
    return body.append(bytes, count).size() <= kLargestBody;
  });
  if (!whole) throw Refusal{kTooLarge};
  httplib::Params fields;
  httplib::detail::parse_query_text(body, fields);
  return {fields.begin(), fields.end()};
}

const std::string& fieldOf(const YcRequest& form, const std::string& name) {
  const auto found = form.find(name);
  if (found == form.end()) throw Refusal{kBadRequest};
  return found->second;
}

int numberOf(const YcRequest& form, const std::string& name, int least, int most) {
  const std::string& text = fieldOf(form, name);
  const char* const end = text.data() + text.size();
  int number = 0;
  const auto [stop, error] = std::from_chars(text.data(), end, number);
  if (error != std::errc() || stop != end || number < least || number > most)
    throw Refusal{kBadRequest};
  return number;
}

template <class Value>
Value choiceOf(const YcRequest& form, const std::string& name,
               const std::map<std::string, Value>& choices) {
  const auto found = choices.find(fieldOf(form, name));
  if (found == choices.end()) throw Refusal{kBadRequest};
  return found->second;
}

// What the visitor's thread is given for it

Visitor::Input readRequest(const YcRequest& form) {
  return [form](YcGantt& chart) { return chart.HandleRequest(form); };
}

Visitor::Call thenRefresh(std::function<void(YcGantt&)> action) {
  return [action](YcGantt& chart) {
    action(chart);
    return chart.HandleRequest({});
  };
}

Visitor::Input readSize(const YcRequest& form) {
  const int width = numberOf(form, "width", 1, kLargestSide);
  const int height = numberOf(form, "height", 1, kLargestSide);
  return thenRefresh([=](YcGantt& chart) { chart.SetSize(width, height); });
}

Visitor::Input readMode(const YcRequest& form) {
  using enum YcInteractionMode;
  const auto mode = choiceOf<YcInteractionMode>(form, "mode",
                                                {{"select", ycArrow},
                                                 {"create", ycStamp},
                                                 {"link", ycPencil},
                                                 {"unlink", ycScissor},
                                                 {"delete", ycHammer}});
  return thenRefresh([=](YcGantt& chart) { chart.SetInteractionMode(mode); });
}

// The marked ones, or else the first.
void editNodes(YcGantt& chart) {
  const YcNodeCollection nodes = chart.NodeCollection();
  if (nodes.SelectNodes(YcSelectionType::ycSelected) > 0) {
    chart.EditMarkedNodes();
  } else if (nodes.SelectNodes(YcSelectionType::ycAll) > 0) {
    chart.EditNode(nodes.FirstNode());
  }
}

void editFirstLink(YcGantt& chart) {
  if (const YcLink link = chart.LinkCollection().FirstLink()) chart.EditLink(link);
}

void editFirstGroup(YcGantt& chart) {
  if (const YcGroup group = chart.GroupCollection().FirstGroup()) chart.EditGroup(group);
}

void editDataFilter(YcGantt& chart) {
  if (!chart.DataFilter()) chart.SetDataFilter(chart.FilterCollection().Add("Shown tasks"));
  chart.DataFilter().Edit();
}

void toggleWorldView(YcGantt& chart) { chart.SetWorldViewVisible(!chart.WorldViewVisible()); }

template <auto collection>
void administer(YcGantt& chart) {
  (chart.*collection)().AdminElements();
}

// clang-format off
const std::map<std::string, std::function<void(YcGantt&)>> kDialogs{
    {"worldview", toggleWorldView},
    {"nodes", editNodes},
    {"firstlink", editFirstLink},
    {"firstgroup", editFirstGroup},
    {"filter", editDataFilter},
    {"printer", &YcGantt::OpenPrinterSetup},
    {"pagesetup", &YcGantt::OpenPageSetup},
    {"preview", &YcGantt::OpenPrintPreview},
    {"print", &YcGantt::OpenPrintDialog},
    {"export", &YcGantt::OpenExportDialog},
    {"properties", &YcGantt::ShowPropertyPages},
    {"about", &YcGantt::OpenAboutBox},

    {"boxes", administer<&YcGantt::BoxCollection>},
    {"boxformats", administer<&YcGantt::BoxFormatCollection>},
    {"calendars", administer<&YcGantt::CalendarCollection>},
    {"profiles", administer<&YcGantt::CalendarProfileCollection>},
    {"datatables", administer<&YcGantt::DataTableCollection>},
    {"datelines", administer<&YcGantt::DateLineCollection>},
    {"filters", administer<&YcGantt::FilterCollection>},
    {"grouping", administer<&YcGantt::GroupLevelLayoutCollection>},
    {"histograms", administer<&YcGantt::HistogramCollection>},
    {"layers", administer<&YcGantt::LayerCollection>},
    {"links", administer<&YcGantt::LinkAppearanceCollection>},
    {"maps", administer<&YcGantt::MapCollection>},
    {"tables", administer<&YcGantt::TableCollection>},
    {"timescales", administer<&YcGantt::TimeScaleCollection>},
};
// clang-format on

Visitor::Input readOpening(const YcRequest& form) {
  return thenRefresh(choiceOf(form, "dialog", kDialogs));
}

Visitor::Input readInput(const YcRequest& form) {
  using enum YcInputKind;
  const auto number = [&](const char* name) {
    return form.contains(name) ? numberOf(form, name, INT16_MIN, INT16_MAX) : 0;
  };
  const auto kind = choiceOf<YcInputKind>(form, "kind",
                                          {{"idle", ycIdle},
                                           {"move", ycMove},
                                           {"press", ycPress},
                                           {"doubleclick", ycDoubleClick},
                                           {"release", ycRelease},
                                           {"rightclick", ycRightClick},
                                           {"wheel", ycWheel},
                                           {"keydown", ycKeyDown},
                                           {"keyup", ycKeyUp},
                                           {"text", ycText}});
  return YcInput{.Kind = kind,
                 .X = number("x"),
                 .Y = number("y"),
                 .Shift = number("shift") != 0,
                 .Control = number("control") != 0,
                 .Alt = number("alt") != 0,
                 .Key = number("key"),
                 .Notches = number("notches"),
                 .Text = kind == ycText ? fieldOf(form, "text") : ""};
}

constexpr std::pair<const char*, Visitor::Input (*)(const YcRequest&)> kPosts[] = {
    {"/request", readRequest},
    {"/size", readSize},
    {"/mode", readMode},
    {"/open", readOpening},
    {"/input", readInput}};

void explainFailure(const Request&, Response& response, std::exception_ptr failure) {
  response.status = kInternalError;
  try {
    std::rethrow_exception(failure);
  } catch (const Refusal& refusal) {
    response.status = refusal.status;
  } catch (const YcOutOfRangeException&) {
    response.status = kBadRequest;
  } catch (const TooBusy& busy) {
    response.status = kUnavailable;
    response.set_content(busy.what(), "text/plain");
  } catch (const std::exception& error) {
    std::cerr << "serve: " << error.what() << '\n';
  } catch (...) {
    std::cerr << "serve: unknown exception\n";
  }
}

}  // namespace

std::string originOf(const std::string& host, int port) {
  const bool isIPv6 = host.find(':') != std::string::npos;
  return "http://" + (isIPv6 ? '[' + host + ']' : host) +
         (port == 80 ? "" : ':' + std::to_string(port));
}

void addRoutes(httplib::Server& server, Visitors& visitors, std::vector<std::string> origins) {
  server.set_default_headers(
      {{"Content-Security-Policy", "default-src 'self'; frame-ancestors 'none'"},
       {"X-Content-Type-Options", "nosniff"},
       {"Cache-Control", "no-store"}});
  server.set_exception_handler(explainFailure);
  server.set_pre_routing_handler([origins](const Request& request, Response&) {
    if (!isOwn(request, origins)) throw Refusal{kForbidden};
    if (request.method != "GET" && request.method != "POST") throw Refusal{kNotFound};
    return httplib::Server::HandlerResponse::Unhandled;
  });

  for (const File& file : kFiles) {
    server.Get(file.path, [&file](const Request&, Response& response) {
      response.set_content(file.content, file.type);
    });
  }

  server.Get("/image", [&visitors](const Request& request, Response& response) {
    const std::shared_ptr<Visitor> visitor = visitorOf(visitors, request);
    const std::optional<std::string> png =
        YcGantt::HandleImageRequest({request.params.begin(), request.params.end()},
                                    [&](const std::string& id) { return visitor->findChart(id); });
    if (!png) throw Refusal{kNotFound};
    response.set_content(*png, "image/png");
  });

  server.Get("/desktop", [&visitors](const Request& request, Response& response) {
    const std::string png = visitorOf(visitors, request)->getDesktopPicture();
    if (png.empty()) throw Refusal{kNotFound};
    response.set_content(png, "image/png");
  });

  server.Post("/visit", [&visitors](const Request& request, Response& response,
                                    const httplib::ContentReader&) {
    response.status = kNoContent;
    if (findVisitor(visitors, request)) return;
    const bool secure = request.get_header_value("Origin").starts_with("https:");
    response.set_header(
        "Set-Cookie",
        "visitor=" + visitors.admit(request.remote_addr, std::chrono::steady_clock::now()) +
            "; HttpOnly; SameSite=Strict" + (secure ? "; Secure" : ""));
  });

  server.Post("/saved", [&visitors](const Request& request, Response& response,
                                    const httplib::ContentReader&) {
    const std::optional<SavedFile> file = visitorOf(visitors, request)->takeFile();
    response.status = kNoContent;
    if (!file) return;
    response.status = 200;
    response.set_header("File-Name", httplib::detail::encode_query_param(file->name));
    response.set_content(file->content, "application/octet-stream");
  });

  for (const auto& [path, readInputOf] : kPosts) {
    server.Post(path, [&visitors, readInputOf](const Request& request, Response& response,
                                               const httplib::ContentReader& read) {
      const Visitor::Input input = readInputOf(readForm(request, read));
      response.set_content(visitorOf(visitors, request)->ask(input), "application/json");
    });
  }
  server.Post(".*", [](const Request&, Response&, const httplib::ContentReader&) {
    throw Refusal{kNotFound};
  });
}

}  // namespace serve
