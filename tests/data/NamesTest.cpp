#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "base/TypeInfo.h"

namespace vantrel {
namespace {

/// Other tests take the names from the client's own type tables, or compare them with the tables of the local server.
TEST(NamesTest, RecordsThatOnlyRealServersSendKeepTheirNamesInJson) {
    std::ifstream file("tests/data/names.txt");
    int count = 0;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with('#')) continue;
        const auto colon = line.find(':');
        const auto* type = Types::Find(line.substr(0, colon));
        ASSERT_TRUE(type) << "There is no record for this line: " << line;
        std::istringstream members(line.substr(colon + 1));
        for (std::string member; members >> member; ++count) {
            const auto equals = member.find('=');
            const auto* found = type->FindMember(member.substr(0, equals));
            EXPECT_EQ(found ? found->json : "no member", member.substr(equals + 1)) << type->name << " " << member;
        }
    }
    EXPECT_GT(count, 1000);
}

}
}
