/*
 * Checks which answers of the promotion server make an offer active: a complete offer does, and
 * later answers without an offer leave it active.
 */
#include "model/payments/CrossPromotionManager.h"

#include "core/AppModel.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/SignInResultDto.h"
#include "net/CmdFixture.h"
#include "services/settings/SettingsManager.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

class CrossPromotionTest : public CmdFixture {
protected:
    // The features are set in the global `AppModel`, so they must not survive into the next test.
    ~CrossPromotionTest() override { AppModel::Reset(); }

    const TestFolder folder;
};

TEST_F(CrossPromotionTest, AnOfferIsShownOnlyWhole) {
    SignInResultDto signIn;
    signIn.SignInParameters = {"cross_promo_url:http://promo"};
    AppModel::Settings().SetFeatures(New<FeatureSettings>(signIn));
    const auto ask = [&](const char* answer) {
        New<GetCrossPromoInfoCmd>()->Execute();
        threads->RunAll();
        web->Answer(200, answer);
        Frame();
        return AppModel::CrossPromotion().IsActive();
    };
    EXPECT_FALSE(ask(R"({"i":"a","l":"b","t":"c","o":""})"));
    EXPECT_TRUE(web->sent.back()->Url.StartsWith("http://promo/ad/"));
    EXPECT_TRUE(web->sent.back()->Url.EndsWith("/25/30"));
    EXPECT_TRUE(ask(R"({"i":"a","l":"b","t":"c","o":"d"})"));
    // The offer of the previous answer stays active after unreadable text or a JSON null, so these
    // calls must follow the successful one.
    EXPECT_TRUE(ask("no JSON"));
    EXPECT_TRUE(ask("null"));
}

}
}
