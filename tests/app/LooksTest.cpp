#include <gtest/gtest.h>

#include "app/ScreenPlayer.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// A handful of screens of all kinds, soon looked at in another language and size too, as .ci/run does.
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
