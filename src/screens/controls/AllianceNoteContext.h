#pragma once

#include "screens/controls/AllianceEmblemContext.h"

namespace vantrel {

class AllianceNote;
class UserReadGuard;

/// Shows the public information about an alliance. Has buttons to join the alliance or to apply for membership.
class AllianceNoteContext : public Context {
    VANTREL_OBJECT(AllianceNoteContext)
public:
    StringProperty AllianceName, ShortName, Logo, MembersCount, ClanCityName, RequiredLevel;
    LongProperty MembersCountNumber;
    IntProperty RequiredLevelNumber, CityLevel, AllianceLanguage;
    BoolProperty ShowSendRequestButton, SendRequestButtonLocked, ShowJoinAllianceButton, JoinAllianceButtonLocked,
        ShowSuccessfulRequest;
    Child<AllianceEmblemContext> Emblem;

    // If an alliance's academy for beginners is open, players can join the alliance without its consent.
    // `OnJoinCmdStarted` is raised before the client sends this request to the server. `OnJoinCmdAborted` is raised if
    // the server refuses.
    Notice<> OnJoinCmdStarted, OnJoinCmdAborted;

    void Set(const UserReadGuard& user, int64_t allianceId);
    /// Shows the alliance in `note`. Hides everything if `note` is null.
    void Set(const UserReadGuard& user, const Ref<const AllianceNote>& note);
    const Ref<const AllianceNote>& Note() const noexcept { return _note; }

    void OnSendRequest();
    void OnEnterImmediately();

private:
    void ShowJoining(const UserReadGuard& user, const AllianceNote& note);
    void Clear();

    Ref<const AllianceNote> _note;
    bool _isLevelEnoughToJoin = false;
};

}
