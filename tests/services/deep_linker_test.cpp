/*
 * Checks that a link runs the command registered for its address and passes on the query as names
 * and values. LinkTo tells whether the link belongs to the game, even if no command matches, and
 * throws for malformed links without running the command.
 */
#include "services/deep_linker.h"

#include <gtest/gtest.h>

#include "base/error.h"

using namespace App;

TEST(DeepLinker, RunsCommandsFromLinks) {
  AppDeepLinker linker;
  std::string ran;
  linker.AddCommand("vyx://say", [&](const AppDeepLinker::Params& params) {
    ran = "say";
    for (const auto& [name, value] : params) ran += " " + name + "=" + value;
  });
  EXPECT_THROW(linker.AddCommand("vyx://say", {}), Error);

  struct {
    const char* link;
    bool isOurs;
    // Empty if no command runs. Values aren't decoded, so "x%20y" arrives as written, and "a=1=2"
    // loses its second "=" and the rest.
    const char* ran;
  } cases[] = {{"vyx://say", true, "say"},
               {"vyx://say?", true, "say"},
               {"vyx://say?a=1&b=x%20y", true, "say a=1 b=x%20y"},
               {"vyx://say?a=1=2", true, "say a=1"},
               {"vyx://say?a=", true, "say a="},
               {"VYX://say", true, ""},  // The link belongs to the game, but commands are case-sensitive.
               {"vyx://sing", true, ""},
               {"https://example.com/?a=1", false, ""},
               {"mailto:ann@example.com", false, ""}};
  for (const auto& [link, isOurs, expected] : cases) {
    ran = "";
    EXPECT_EQ(linker.LinkTo(link), isOurs) << link;
    EXPECT_EQ(ran, expected) << link;
  }
  ran = "";
  for (const char* link : {"", "say", "vyx://say?a", "vyx://say?a=1&", "vyx://say?a=1&&b=2", "vyx://say?a=1&a=2"})
    EXPECT_THROW(linker.LinkTo(link), Error) << link;
  EXPECT_EQ(ran, "");
}
