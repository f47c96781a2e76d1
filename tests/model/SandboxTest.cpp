#include "support/SandboxServer.h"

#include "json/JsonMain.h"
#include "model/config/StaticData.h"

namespace vantrel {
namespace {

/// The server has the names and types of all members from a table of its own.
TEST(Sandbox, ConfigurationIsReadAndWrittenInFull) {
    const SandboxServer server;
    const auto configuration = JsonMain::FromJsonStr<StaticData>(server.Get("configuration.wire"));
    EXPECT_EQ(server.Post("compare/configuration", std::string(JsonMain::ToJsonStr(configuration))), "[]\n");
}

}
}
