#include "net/HttpsHandler.h"

namespace vantrel {
namespace {

TEST(HttpsHandler, AWildcardStandsForOneLabelOrNone) {
    struct Case {
        const char *Host, *Name;
        bool Fits;
    };
    for (const auto& [host, name, fits] : {
             Case{"play.example.com", "*.Example.com", true},
             {"example.com", "*.example.com", true},
             {"a.play.example.com", "*.example.com", false},
             {"com", "*.example.com", false},
             {"badexample.com", "*.example.com", false},
             {"Play.example.com", "play.example.com", true},
             {"play.example.com", "example.com", false},
         })
        EXPECT_EQ(ClientCertificate::ValidateHost(host, name), fits) << host << " " << name;
}

}
}
