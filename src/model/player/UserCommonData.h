/*
 * Declares the player's general data, which are both a mergeable record and a source of events for
 * the normalizer. Update() takes over a refresh from the server, and GetNextEvent() makes the
 * state advance day by day. Both need the edit guard of the player.
 */
#pragma once

#include <cstdint>
#include <optional>

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/List.h"
#include "base/String.h"
#include "model/player/INormalizable.h"

namespace vantrel {

class Resources;
// The fixed underlying type lets the enum be used as a member without its header.
enum class SocialInvitationNetworkId : int32_t;

VANTREL_ENUM(UserRegType, int32_t, Unknown = 0, StartNow = 1, InvitedByLink = 2, Anonymous = 3)

/// A special offer that the player has bought.
class SpecialOffer : public Object {
    VANTREL_OBJECT(SpecialOffer)
    int32_t TypeId = 0;
    std::optional<int64_t> Number;
    Ref<Resources> Price;
    std::optional<DateTime> BuyDate;

    // Takes over everything except `TypeId`.
    void Update(UserEditGuard& user, const Ref<SpecialOffer>& other);
};

class UserSessionInfo : public Object {
    VANTREL_OBJECT(UserSessionInfo)
    DateTime StartTime;
    // In milliseconds, as is `TotalInGameTimeMs` below.
    int64_t InGameTimeMs = 0;
};

/// Dates and counters about the player's registration, sign-ins and sessions.
class UserCommonData : public Implements<Object, INormalizable> {
    VANTREL_OBJECT(UserCommonData)
    DateTime RegistrationTime;
    UserRegType RegType = UserRegType::Unknown;
    DateTime LastSignInTime;
    std::optional<DateTime> LastSignInTimePrev;
    String LastSignInIp;
    DateTime LastActivityTime;
    std::optional<DateTime> LastActivityDate;
    std::optional<DateTime> LastLevelUpTime;
    String InviterSocialId;
    // Update() keeps the client's value. The namespace is needed because the member has the same
    // name as its type.
    vantrel::SocialInvitationNetworkId SocialInvitationNetworkId{};
    std::optional<int32_t> ReceivedEntryBonuses;
    int32_t LoyaltyProgramDaysLeft = 0;
    List<int32_t> BoughtTroopKitIds;
    std::optional<DateTime> ResourcesKitBuyDate;
    List<int32_t> BoughtResourceKitIds;
    List<Ref<SpecialOffer>> SpecialOffers;
    int64_t PlayedDays = 0;
    int64_t TotalInGameTimeMs = 0;
    List<Ref<UserSessionInfo>> LastUserSessions;
    int32_t SentMineMessages = 0;
    int32_t SentCyborgMessages = 0;
    int32_t SentArtifactMessages = 0;
    int32_t SentInstructions = 0;
    int32_t SentFbPreliminaryAllianceInstructionMessages = 0;
    bool ResetDeviceCache = false;
    int64_t LastLogicSessionId = 0;
    std::optional<DateTime> NppFirstPresentationTime;
    std::optional<DateTime> NppLastPresentationTime;
    std::optional<DateTime> NppNextPresentationTime;
    bool IsVip = false;
    std::optional<int64_t> BanCurseId;
    // When Update() merges into an existing object, it ignores the server's values for this
    // member, `JoinAcademyCompleted` and `LastReturnDate`. A new member that the client changes
    // itself must be added to the kept values there too.
    std::optional<DateTime> LastJoinAcademyAskTime;
    bool JoinAcademyCompleted = false;
    std::optional<DateTime> LastReturnDate;
    std::optional<int64_t> SignInCountGlobal;

    void Update(UserEditGuard& user, const Ref<UserCommonData>& other);
    // Looks only at the first midnight after the state's `NormalizationTime`, and returns null if
    // that is later than `time`.
    Ref<INEvent> GetNextEvent(UserEditGuard& user, DateTime time) override;
};

}
