#pragma once

#include "viewmodel/RefreshableContext.h"

namespace vantrel {

class LocationNote;

/// Shows the city of an alliance. The player can enter the city of their own alliance and attack other cities.
class AllianceCityShortInfoContext : public RefreshableContext {
    VANTREL_OBJECT(AllianceCityShortInfoContext)
public:
    BoolProperty ShowAllianceCity, IsOwnCity, ShowMenu, ShowMenuButton, ShowAllianceCityButton, IsAllianceOld,
        CooperativeAttackAvailable, ShowAllianceHelpButton;
    /// True if this city has flags that other alliances can capture in a running tournament.
    BoolProperty ShowFlagButton;
    IntProperty Level, AvatarIndex;
    StringProperty Name, MapPos, Distance;

    void Set(std::optional<int64_t> allianceCityId, int64_t allianceId);

    void OnMenuClick() { ShowMenu.Set(!ShowMenu); }
    void OnAttackClick();
    void OnCooperativeAttackClick();
    void OnIntelligence();
    void OnFlagClick();
    /// Opens a popup for asking the alliance to attack this city.
    void OnAllianceHelp();
    /// Opens the city's screen if the city belongs to the player's alliance. Otherwise shows the city on the map.
    void OnClick();
    /// Shows the city on the map.
    void OnImageClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;

private:
    void ShowCity(const UserReadGuard& user, const Ref<const LocationNote>& city);

    enum class Action { Attack, CooperativeAttack, Intelligence };
    void CheckAndSend(Action action);
    /// Sends the troops. If the city can't lose a level at the moment, asks for a confirmation first.
    static void AskAndSend(int64_t cityId, Action action);
    static void Send(int64_t cityId, Action action);

    std::optional<int64_t> _cityId;
    int64_t _allianceId = 0;
};

}
