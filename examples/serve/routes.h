#pragma once

#include <string>
#include <vector>

namespace httplib {
class Server;
}

namespace serve {

class Visitors;

std::string originOf(const std::string& host, int port);  // as "http://localhost:8080"

// Makes the server answer
//
//   GET  /, and the other files of the page
//   POST /visit     gives a cookie, unless the visitor has a good one
//   POST /request   the fields of YcGantt::HandleRequest
//   POST /size      "width" and "height" of the picture; answers as a refresh does
//   POST /mode      "mode": select, create, link, unlink or delete; answers likewise
//   POST /open      "dialog": a value of the page's buttons; see Visitor for the reply
//   POST /input     mouse and keys for a dialog: "kind", and the rest of YcInput in small letters
//   GET  /image     the latest picture of the chart
//   GET  /desktop   the latest one with a dialog
//
// A browser may know it under `origins`, and under the address at which it has reached it.
void addRoutes(httplib::Server& server, Visitors& visitors, std::vector<std::string> origins);

}  // namespace serve
