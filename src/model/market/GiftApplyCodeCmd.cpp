#include "model/market/GiftApplyCodeCmd.h"

#include "base/Register.h"
#include "base/text/Utf16.h"
#include "core/AppModel.h"
#include "model/market/GiftUserData.h"
#include "model/market/GiftsWrapper.h"
#include "model/player/UserEditGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/ShopSettings.h"
#include "net/ClientLogicException.h"
#include "net/ErrorCode.h"
#include "net/ServerTimeManager.h"

namespace vantrel {

static constexpr int32_t MaxCodeLength = 49;

VANTREL_TYPE(GiftApplyCodeInput, Object, FIELD(Code, "c"))
VANTREL_TYPE(GiftApplyCodeOutput, Object, FIELD(Applied, "a"))

static void RequireCorrectCode(bool isCorrect) {
    if (!isCorrect) throw ClientLogicException(ErrorCode::Gift_BadCode, "Bad code");
}

GiftApplyCodeCmd::GiftApplyCodeCmd(const String& code)
    : UserEditCmd("Gift.ApplyCode", MakeInput<GiftApplyCodeInput>([&](auto& input) { input.Code = code; })) {}

/// Checks if the player can redeem this gift code. After too many wrong codes, the player can't enter codes for some
/// time. There can also be a limit for gifts per day.
void GiftApplyCodeCmd::Validate(const UserReadGuard& user, const Ref<GiftApplyCodeInput>& input) {
    const int32_t length = input->Code.IsNull() ? 0 : Utf16::Length(input->Code.Trim());
    RequireCorrectCode(length > 0 && length <= MaxCodeLength);
    if (user.Gifts().BlockedTo() > AppModel::ServerTime().UtcNow())
        throw ClientLogicException(ErrorCode::Gift_GiftsBlocked, "Codes is blocked");
    const auto& limit = Features()->Gift->DailyLimit;
    if (limit && user.Gifts().TodayGiftsApplied() >= *limit)
        throw ClientLogicException(ErrorCode::Gift_TodayLimitReached, "Today limit reached");
}

/// Counts the gifts of today and the wrong codes in a row. After too many wrong codes, the player can't enter codes for
/// some time. The gift itself comes with the player's new state from the server.
void GiftApplyCodeCmd::Edit(UserEditGuard& user, const Ref<GiftApplyCodeInput>&,
                            const Ref<GiftApplyCodeOutput>& output) {
    auto& data = user.Gifts().Edit();
    if (output->Applied) {
        data.WrongAttempts = 0;
        ++data.TodayGiftsApplied;
        return;
    }
    const auto& settings = *Features()->Gift;
    ++data.WrongAttempts;
    if (data.WrongAttempts >= settings.MaxWrongAttempts) {
        data.WrongAttempts = 0;
        data.BlockedTo = AppModel::ServerTime().UtcNow().AddMinutes(settings.BlockMinutes);
    }
}

void GiftApplyCodeCmd::Finish(UserEditGuard&, const Ref<GiftApplyCodeInput>&, const Ref<GiftApplyCodeOutput>& output) {
    RequireCorrectCode(output->Applied);  // throws if the code is wrong, so that the player sees an error
}

}
