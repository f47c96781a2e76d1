/*
 * Checks how ClientCertificate matches a host with a name and compares two certificates.
 */
#include "net/HttpsHandler.h"

#include "base/Clone.h"

namespace vantrel {
namespace {

TEST(HttpsHandler, AWildcardStandsForOneLabelOrNone) {
    struct Case {
        const char *Host, *Name;
        bool Fits;
    };
    for (const auto& [host, name, fits] : {
             // Case doesn't matter. The wildcard covers "play" or nothing, but not the two labels
             // "a.play", and "badexample.com" fails because the rest must start at a label.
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

TEST(HttpsHandler, ACertificateMustHaveTheSameValuesAndFitTheHost) {
    const auto known = New<ClientCertificate>();
    known->Issuer = "CN=Root";
    known->Subject = "O=Example, CN=*.example.com";
    known->CertHash = "A1";
    EXPECT_TRUE(known->Check("play.example.com", *known));
    // Equal values aren't enough: the host must also fit the CN in the subject.
    EXPECT_FALSE(known->Check("example.org", *known));
    for (const auto member : {&ClientCertificate::Issuer, &ClientCertificate::Subject, &ClientCertificate::CertHash}) {
        // A fresh copy per round, so that one field alone differs. The new subject would fit the
        // host, so the refusal must come from the comparison.
        const auto other = Clone(known);
        (*other).*member = "CN=play.example.com";
        EXPECT_FALSE(known->Check("play.example.com", *other));
    }
}

}
}
