/*
 * Gives each command test a client and a project of its own and removes them when the test ends.
 * Short helpers create objects and read attributes, and report an unexpected result code as a test
 * failure without stopping the test. They are const because they change only the objects behind
 * the handles.
 */
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "calendar/command/gs_wrappers.h"

namespace calendar {

// A client with a project, as callers see them. Daylight saving is off.
class Session {
 public:
  // EXPECT is used because GoogleTest's ASSERT macros cannot stand in a constructor. The client
  // comes first, since the project is made with it.
  Session() {
    EXPECT_EQ(gsCreateClient(&client), 0);
    EXPECT_EQ(gsSetClientAttr(client, client, 32, 0), 0);
    EXPECT_EQ(gsCreateProject(client, 0, 0, &project), 0);
  }
  ~Session() {
    // The project goes first, as deleting it takes a client that still exists.
    gsDeleteProject(client, project);
    gsDeleteClient(client, client);
  }
  // A copy would delete the same project and client a second time.
  Session(const Session&) = delete;
  Session& operator=(const Session&) = delete;

  // Makes an object of the project.
  template <class Create>
  std::int32_t make(const Create& create, std::int32_t kind = 0) const {
    // Remains 0 if the command fails without writing a handle.
    std::int32_t handle = 0;
    EXPECT_EQ(create(client, project, kind, &handle), 0);
    return handle;
  }
  std::int32_t makeNode(std::int32_t duration) const {
    const std::int32_t node = make(gsCreateNode);
    EXPECT_EQ(gsSetNodeAttr(client, node, 5, duration), 0);
    return node;
  }
  std::int32_t makeLink(std::int32_t predecessor, std::int32_t successor,
                        std::int32_t type = 3) const {
    const std::int32_t link = make(gsCreateLink, type);
    EXPECT_EQ(gsSetLinkAttr(client, link, 100, predecessor), 0);
    EXPECT_EQ(gsSetLinkAttr(client, link, 101, successor), 0);
    return link;
  }

  template <class Get>
  std::int32_t number(const Get& get, std::int32_t object, std::int32_t attribute) const {
    std::int32_t result = 0;
    EXPECT_EQ(get(client, object, attribute, &result, 0, nullptr), 0) << "attribute " << attribute;
    return result;
  }
  template <class Get>
  std::string text(const Get& get, std::int32_t object, std::int32_t attribute) const {
    // Holds up to 59 characters and the closing zero.
    char16_t buffer[60];
    EXPECT_EQ(get(client, object, attribute, nullptr, 60, buffer), 0) << "attribute " << attribute;
    return foundation::KlString(buffer).toUtf8();
  }

  std::int32_t client = 0;
  std::int32_t project = 0;
};

}  // namespace calendar
