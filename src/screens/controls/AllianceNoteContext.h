#pragma once

#include "screens/controls/AllianceEmblemContext.h"

namespace vantrel {

class AllianceNote;
class UserReadGuard;

/// Who an alliance is, and the ways to get into it.
class AllianceNoteContext : public SimpleContext {
    VANTREL_OBJECT(AllianceNoteContext)
public:
    StringProperty AllianceName, ShortName, Logo, MembersCount, ClanCityName, RequiredLevel;
    LongProperty MembersCountNumber;
    IntProperty RequiredLevelNumber, CityLevel, AllianceLanguage;
    BoolProperty ShowSendRequestButton, SendRequestButtonLocked, ShowJoinAllianceButton, JoinAllianceButtonLocked,
        ShowSuccessfulRequest;
    Child<AllianceEmblemContext> Emblem;

    // The player joins its academy, and that the alliance didn't take him.
    Notice<> OnJoinCmdInited, OnJoinCmdAborted;

    void Set(const UserReadGuard& user, int64_t allianceId);
    /// Null for one that nobody knows: nothing is shown or offered.
    void Set(const UserReadGuard& user, const Ref<const AllianceNote>& note);
    const Ref<const AllianceNote>& Note() const noexcept { return _note; }

    void OnSendRequest();
    void OnEnterImmediately();

private:
    void Clear();

    Ref<const AllianceNote> _note;
    bool _isLevelEnough = false;
};

}
