#pragma once

#include <string>
#include <vector>

namespace httplib {
class Server;
}

namespace serve {

class Visitors;

// To standard error. Strangers can cause any number of lines: one in a second tells enough.
void log(const std::string& line);

std::string originOf(const std::string& host, int port);  // as "http://localhost:8080"

// Makes the server answer
//
//   GET  /, and the other files of the page
//   GET  /gantt/…   the files of the library's script
//   POST /chart     all that this script posts; with "button", a value of the page's own buttons
//
// A browser may know it under `origins`, and under the address at which it has reached it.
void addRoutes(httplib::Server& server, Visitors& visitors, std::vector<std::string> origins);

}  // namespace serve
