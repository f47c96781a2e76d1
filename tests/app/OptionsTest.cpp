#include "app/Options.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(OptionsTest, RequestsToOtherMachinesAreEncryptedUnlessThePlayerDecidesOtherwise) {
    const struct {
        const char *address, *url;
    } cases[] = {
        {"play.example", "https://play.example"},
        {"Play.Example:8480/game/", "https://Play.Example:8480/game"},
        {"play.example:80/game", "https://play.example/game"},
        {"http://play.example:80", "http://play.example:80"},
        {"https://play.example", "https://play.example"},
        {"localhost", "http://localhost"},
        {"127.0.0.1:8480", "http://127.0.0.1:8480"},
        {"[::1]:8480", "http://[::1]:8480"},
        {"localhost.example", "https://localhost.example"},
        {"localhost:80@play.example", "https://localhost:80@play.example"},
    };
    for (const auto& c : cases) {
        const char* const words[] = {"vantrel", "--server", c.address};
        EXPECT_EQ(Options::Parse(3, words).ServerUrl(), c.url) << c.address;
    }
}

}
}
