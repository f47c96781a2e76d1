#pragma once

#include <optional>

#include "screens/scene/sector/SectorBuildingInfoContext.h"

namespace vantrel {

class TroopsOrder;
enum class AllianceHelpRequestTypeId : int32_t;

/// What a building tells the player by a bubble, or by a number.
VANTREL_ENUM(SpecialClickerType, int32_t, None = 0, Radar = 1, SkillPointCenter = 2, LogisticCenter = 3, Altar = 4,
             ResearchCenter = 5, Hospital = 6, CommandCenter = 7, Bunker = 8, Gate = 9, Units = 10, Consulate = 11,
             BattleExp = 12, DefenceCenter = 13,
             // Pictures of the logistic center.
             GiftsToSend = 14, FriendsLogin = 15)

/// A building that calls for attention: troops are ready, the alliance asks for help, somebody is wounded...
class SectorBuildingSpecialClickerContext : public SectorBuildingUpgradeableContext {
    VANTREL_OBJECT(SectorBuildingSpecialClickerContext)
public:
    /// The bubble, with the picture of a `SpecialClickerType`.
    BoolProperty ClickerVisibility;
    IntProperty ClickerIconIndex;
    /// What it is about is over, and a tap brings it.
    BoolProperty Done;
    // Or it goes on for a while; the progress is from 0 to 1.
    BoolProperty IsLoading;
    FloatProperty ClickerLoadProgress;
    StringProperty ClickerTimer;
    /// How many troops are ready though others aren't; "" for none.
    StringProperty ClickerCount;
    /// What a tap has brought.
    StringProperty ClickerTextValue;
    /// Goes off and on again to show that.
    BoolProperty ClickerAnimationTrigger;
    // How many are there.
    BoolProperty CounterIndicatorVisibility;
    LongProperty CounterIndicatorValue;
    /// What they are: a `SpecialClickerType`, or 5 for wounded who can be healed for nothing.
    IntProperty CounterIconIndex;

    void OnClickClicker();

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void RefreshOnNormalized(const UserReadGuard& user) override;
    void OnDisabled() override { Subscriber.DisableOnNormalized(); }
    void OpenBuildingInfo() override;

private:
    void ShowClicker(const UserReadGuard& user, const SceneObject& building);
    void ShowCount(int64_t count);
    /// Without a progress nothing goes on.
    void ShowProgress(std::optional<int32_t> percent, std::optional<TimeSpan> left);
    void ShowProgress(const UserReadGuard& user, const Ref<TroopsOrder>& order);
    void ShowTraining(const UserReadGuard& user);
    void ShowGifts(const UserReadGuard& user);
    void ShowGifts(bool isShown, SpecialClickerType picture);
    void ShowAllianceRequests(const UserReadGuard& user);
    void ShowTiers(const UserReadGuard& user, const SceneObject& building);
    void ShowTraps(const UserReadGuard& user);
    void ShowWounded(const UserReadGuard& user);

    void OnUnitsClick();
    void OnHospitalClick();
    void OnConsulateClick();

    SpecialClickerType _type = SpecialClickerType::None;
    int32_t _typeId = 0;
    UserRef<TroopsOrder> _order;  // that the bubble is about
    /// What the alliance asks for; absent for a joint attack.
    std::optional<AllianceHelpRequestTypeId> _request;
    /// The player has looked at requests to attack, and isn't called there again.
    bool _hasSeenAttackRequests = false;
};

/// The headquarters of the generals, with what they have in common and enough energy for a monster.
class SectorBuildingGeneralHeadquartersContext : public SectorBuildingUpgradeableContext {
    VANTREL_OBJECT(SectorBuildingGeneralHeadquartersContext)
public:
    /// Of all active generals, a `GeneralElement`; 0 when they have different ones.
    IntProperty ActiveGeneralsElement;
    BoolProperty IsGeneralEnergyClickerNeeds;

    void OnClick();

protected:
    void SubscribeBuilding(const UserReadGuard& user, const Ref<SceneObject>& building) override;
    void UpdateDetails(const UserReadGuard& user, const Ref<SceneObject>& building) override;
};

}
