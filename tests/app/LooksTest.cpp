#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Takes pictures of a few typical screens. This is fast enough to repeat it with other languages and screen sizes.
TEST(LooksTest, ScreensLookRightInEachLanguageAndSize) {
    ScreenPlayer player;
    player.Enter();
    player.TakePicture("LooksBase");
    for (const auto form : {FormType::QuestsForm, FormType::MailForm, FormType::BankForm, FormType::RadarForm,
                            FormType::GeneralsCenterForm, FormType::CurrentUserInfoForm}) {
        AppViewModel::Forms()->Open(form);
        ScreenPlayer::PlayFrames(10);
        player.TakePicture("Looks" + std::string(ToString(form).View()));
    }
}

}
}
