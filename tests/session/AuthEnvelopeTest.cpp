/*
 * Checks two formats that the sign-in relies on: the JSON envelope around requests and answers,
 * whose members have one-letter names, and the list of strings from which the log service's
 * settings are read. Both tests work on literals, without a server.
 */
#include "session/login/AuthEnvelope.h"

#include <gtest/gtest.h>

#include "json/JsonMain.h"
#include "services/accounts/DeviceAuthState.h"
#include "services/side/LogServiceSettings.h"

namespace vantrel {
namespace {

TEST(AuthEnvelope, GoesByItsNamesOnTheWire) {
    const auto request = New<AuthRequestDtoOf<String>>();
    request->AppId = 25;
    request->ClientVersion = "7";
    request->DeviceLocale = "en-US";
    request->DeviceAuthState = New<DeviceAuthState>();
    request->DeviceAuthState->CurrentClusterId = 2000;
    request->Value = "mine";
    // The whole text is compared, so the order of the members counts as much as their names.
    EXPECT_EQ(JsonMain::ToJsonStr(request), R"({"o":"mine","a":25,"c":"7","l":"en-US","s":{"u":{},"c":2000}})");

    const auto answer = JsonMain::FromJsonStr<AuthResponseDtoOf<int32_t>>(R"({"a":[],"f":{"c":-201,"m":"no"},"o":5})");
    EXPECT_EQ(answer->Value, 5);
    EXPECT_EQ(answer->Fail->Code, -201);
    EXPECT_EQ(answer->Fail->Message, "no");
}

TEST(LogServiceSettings, ComeFromTheSignIn) {
    // The entry with another prefix is passed over.
    const auto told = LogServiceSettings::Create({"x:1", R"(logService:{"u":"http://log","t":["http://test"],"s":1})"});
    EXPECT_TRUE(told->IsEnabled());
    EXPECT_EQ(told->ServiceUrl, "http://log");
    EXPECT_EQ(told->NetworkTestUrls[0], "http://test");
    EXPECT_TRUE(told->StackTraceEnabled);

    // The prefix is case-sensitive. An address must be present, but it may be empty.
    EXPECT_FALSE(LogServiceSettings::Create({"LogService:{\"u\":\"http://log\"}"})->IsEnabled());
    EXPECT_FALSE(LogServiceSettings::Create({"logService:{}"})->IsEnabled());
    EXPECT_TRUE(LogServiceSettings::Create({"logService:{\"u\":\"\"}"})->IsEnabled());
}

}
}
