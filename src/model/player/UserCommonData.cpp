/*
 * Registers the general data about a player and merges them on a refresh. The merge copies the
 * server's values, but restores those that the client maintains itself. This code also splits a
 * long absence into days: GetNextEvent() reports one midnight at a time, counted from the time up
 * to which the state has been advanced.
 */
#include "model/player/UserCommonData.h"

#include <tuple>

#include "base/Register.h"
#include "model/messages/SocialInvitationNetworkId.h"
#include "model/player/NEvent.h"
#include "model/player/Resources.h"
#include "model/player/UpdatableUtils.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/player/UserPart.h"

namespace vantrel {

// Without this entry, UserGameData::Update() would copy the member and never call Update() below,
// so the client's own values would be lost. No wrapper is named, so the merge raises no event.
VANTREL_USER_RECORD(CommonData)

VANTREL_TYPE(SpecialOffer, Object,
    FIELD(TypeId, "i"),
    FIELD(Number, "n"),
    FIELD(Price, "p"),
    FIELD(BuyDate, "d"))

VANTREL_TYPE(UserSessionInfo, Object,
    FIELD(StartTime, "s"),
    FIELD(InGameTimeMs, "t"))

VANTREL_TYPE(UserCommonData, Object,
    FIELD(RegistrationTime, "r"),
    FIELD(RegType, "z"),
    FIELD(LastSignInTime, "v"),
    FIELD(LastSignInTimePrev, "v2"),
    FIELD(LastSignInIp, "ip"),
    FIELD(LastActivityTime, "e"),
    FIELD(LastActivityDate, "la"),
    FIELD(LastLevelUpTime, "u"),
    FIELD(InviterSocialId, "i"),
    FIELD(SocialInvitationNetworkId, "cn"),
    FIELD(ReceivedEntryBonuses, "gb"),
    FIELD(LoyaltyProgramDaysLeft, "l"),
    FIELD(BoughtTroopKitIds, "t"),
    FIELD(ResourcesKitBuyDate, "k"),
    FIELD(BoughtResourceKitIds, "y"),
    FIELD(SpecialOffers, "o"),
    FIELD(PlayedDays, "d"),
    FIELD(TotalInGameTimeMs, "g"),
    FIELD(LastUserSessions, "s"),
    FIELD(SentMineMessages, "m"),
    FIELD(SentCyborgMessages, "c"),
    FIELD(SentArtifactMessages, "a"),
    FIELD(SentInstructions, "q"),
    FIELD(SentFbPreliminaryAllianceInstructionMessages, "f"),
    FIELD(ResetDeviceCache, "rc"),
    FIELD(LastLogicSessionId, "ll"),
    FIELD(NppFirstPresentationTime, "nf"),
    FIELD(NppLastPresentationTime, "np"),
    FIELD(NppNextPresentationTime, "nn"),
    FIELD(IsVip, "vp"),
    FIELD(BanCurseId, "bc"),
    FIELD(LastJoinAcademyAskTime, "ja"),
    FIELD(JoinAcademyCompleted, "jc"),
    FIELD(LastReturnDate, "lr2"),
    FIELD(SignInCountGlobal, "sc2"))

void SpecialOffer::Update(UserEditGuard& user, const Ref<SpecialOffer>& other) {
    // `TypeId` isn't copied, so the offer keeps its type.
    Number = other->Number;
    Price = other->Price;
    BuyDate = other->BuyDate;
}

void UserCommonData::Update(UserEditGuard& user, const Ref<UserCommonData>& other) {
    // The client changes these values itself. The server's copy can be older, so keep the client's values.
    const auto kept =
        std::tuple(SocialInvitationNetworkId, LastJoinAcademyAskTime, JoinAcademyCompleted, LastReturnDate);
    UpdatableUtils::CopyMembers(*this, *other);
    // `kept` holds copies of the values, so the line above didn't change them. Keep the same order
    // in both lists: two swapped members of the same type, such as the two dates, would still
    // compile.
    std::tie(SocialInvitationNetworkId, LastJoinAcademyAskTime, JoinAcademyCompleted, LastReturnDate) = kept;
}

/// Returns an event at the next midnight. While a player is away, the base produces less from day to day. So the state
/// must be advanced separately for each day.
Ref<INEvent> UserCommonData::GetNextEvent(UserEditGuard& user, DateTime time) {
    // Counts from the state's own time and not from `time`. If the state is at 15:00 on day 3 and
    // `time` is 09:00 on day 6, this is 00:00 on day 4. A state at exactly 00:00 on day 4 gives
    // day 5, so a midnight isn't reported twice.
    const DateTime midnight = user.RawGameData()->NormalizationTime.Date().AddDays(1);
    // A midnight exactly at `time` still counts. Null means that no midnight is left in this
    // period.
    return midnight <= time ? New<NEvent>(midnight) : nullptr;
}

}
