/*
 * Reads the gift code counters and the block time from the player's state. GiftApplyCodeCmd checks
 * the limits in Validate() and updates the data through Edit().
 */
#include "model/market/GiftsWrapper.h"

#include "model/market/GiftUserData.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

VANTREL_USER_PART(GiftsWrapper, GiftUserData, "gd")

const Ref<GiftUserData>& GiftsWrapper::GiftData() const { return GameData().Get<GiftUserData>(); }

std::optional<DateTime> GiftsWrapper::BlockedTo() const { return GiftData() ? GiftData()->BlockedTo : std::nullopt; }
int32_t GiftsWrapper::WrongAttempts() const { return GiftData() ? GiftData()->WrongAttempts : 0; }
int32_t GiftsWrapper::TodayGiftsApplied() const { return GiftData() ? GiftData()->TodayGiftsApplied : 0; }

GiftUserData& GiftsWrapper::Edit() {
    auto& data = GameData().Get<GiftUserData>();
    // `data` refers to the entry in the player's state, so the new object stays there.
    if (!data) data = New<GiftUserData>();
    return *data;
}

}
