#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

/// The city of an alliance: a way into the player's own, and what can be done to others.
class AllianceCityShortInfoContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityShortInfoContext)
public:
    BoolProperty ShowAllianceCity, IsOwnCity, ShowMenu, ShowMenuButton, ShowAllianceCityButton, IsAllianceOld,
        CooperativeAttackAvailable, ShowAllianceHelpButton;
    /// Alliances fight for flags, and this city has some.
    BoolProperty ShowFlagButton;
    IntProperty Level, AvatarIndex;
    StringProperty Name, MapPos, Distance;

    void Set(std::optional<int64_t> allianceCityId, int64_t allianceId);

    void OnMenuClick() { ShowMenu.Set(!ShowMenu); }
    void OnAttackClick();
    void OnCooperativeAttackClick();
    void OnIntelligence();
    void OnFlagClick();
    /// Asks the alliance to attack it.
    void OnAllianceHelp();
    /// Into the player's own city.
    void OnClick();
    /// To its place on the map.
    void OnImageClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    enum class Action { Attack, CooperativeAttack, Intelligence };
    void Validate(Action action);
    /// Unless the player thinks better of it.
    static void AskAndSend(int64_t cityId, Action action);
    static void Send(int64_t cityId, Action action);

    std::optional<int64_t> _cityId;
    int64_t _allianceId = 0;
};

}
