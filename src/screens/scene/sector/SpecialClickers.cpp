#include <algorithm>

#include "base/text/Format.h"
#include "core/AppModel.h"
#include "core/Locator.h"
#include "model/alliance/AllianceHelpWrapper.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/CooperativeAttackRules.h"
#include "model/alliance/CooperativeAttackWrapper.h"
#include "model/army/Troops.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitIs.h"
#include "model/army/UnitWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/map/LocationNote.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/LocationWrapper.h"
#include "model/map/RaidWrapper.h"
#include "model/player/FreeGiftsInfo.h"
#include "model/player/SceneObject.h"
#include "model/player/StatsWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/Achievement.h"
#include "model/quests/AchievementType.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/MapSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/login/FacebookHelper.h"
#include "screens/scene/sector/TroopsClickers.h"
#include "screens/troops/LocationsHelper.h"
#include "services/accounts/AuthManager.h"
#include "services/accounts/DeviceAuthState.h"
#include "session/social/FacebookManager.h"
#include "session/social/SocialManager.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"

namespace vantrel {

namespace {

using Type = SpecialClickerType;

/// Shows how many raids and mines the radar has found on the map.
class RadarClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override { Service<IFormOpener>()->OpenRaidLocations(); }

protected:
    SpecialClickerType Type() const override { return Type::Radar; }
    void Subscribe(const UserReadGuard& user) override {
        Subscriber.Enable(user.Raids().LocationsChanged);
        Subscriber.Enable(user.Raids().LocationChanged);
        Subscriber.Enable(user.Locations().RadarLocationLoaded);
    }
    void Show(const UserReadGuard& user, const SceneObject& building) override {
        const int32_t raids = LocationsHelper::CountRaids(user, /*isFuture=*/false);
        const int32_t mines = AppModel::LocationNotes().GetAvailableMines().Count();
        CounterIndicatorValue.Set(raids);
        LocationsCount.Set(mines > 0 ? Format("\\{0}", mines) : String(""));  // "3\2" is 3 raids and 2 mines
        MinesCount.Set(mines);
        CounterIndicatorVisibility.Set(building.IsBuilt() && raids + mines > 0);
    }
};

/// Shows that the player can start a research: none is running, and some technologies are still missing.
class ResearchClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override {
        AppViewModel::Forms()->Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1));
    }

protected:
    SpecialClickerType Type() const override { return Type::ResearchCenter; }
    void Subscribe(const UserReadGuard& user) override { Subscriber.Enable(user.Technologies().OnChanged); }
    void Show(const UserReadGuard& user, const SceneObject& building) override {
        ClickerVisibility.Set(building.IsBuilt() && !user.Technologies().IsTechnologyInProgress() &&
                              !user.Technologies().AllTechnologiesResearched());
    }
};

int64_t TroopsOf(const List<Ref<Unit>>& units) {
    return units.Sum([](const auto& unit) {
        const auto& payload = unit->TroopsPayload;
        return payload && payload->Troops ? payload->Troops->Capacity() : 0;
    });
}

/// Shows a number of troops. Above the command center, these are all troops in the base, including missiles and the
/// troops of allies. Above the bunker, these are the troops in the bunker. An empty bunker shows no number.
class GarrisonClicker : public SpecialClickerContext {
public:
    explicit GarrisonClicker(SpecialClickerType type) : _type(type) {}

protected:
    SpecialClickerType Type() const override { return _type; }
    void Subscribe(const UserReadGuard& user) override {
        Subscriber.Enable(user.Troops().OnTroopsChanged);
        Subscriber.EnableForUnits(user);
    }
    void Show(const UserReadGuard& user, const SceneObject&) override {
        const auto units = user.Units().Get();
        if (_type == Type::Bunker) return ShowCount(TroopsOf(units.Where(UnitIs::InBunker)));
        const auto &home = user.Troops().Get(), &missiles = user.Troops().GetMissiles();
        // Also count the allies' troops, and the player's troops that wait for a joint attack. They are in the base,
        // but not in the list of its army.
        const auto additional = UnitIs::TroopsPayload && UnitIs::InThisUserSector && !UnitIs::InExternalSlot() &&
                            (UnitIs::Ally || (UnitIs::ThisUser && UnitIs::InCooperativeAttack()));
        const int64_t ownTroops = (home ? home->Capacity() : 0) + (missiles ? missiles->Capacity() : 0);
        ShowCount(ownTroops + TroopsOf(units.Where(additional)), /*isZeroShown=*/true);
    }

private:
    const SpecialClickerType _type;
};

/// Shows the defence of the base or of the future city. The future city shows no number while its defence is 0.
class GateClicker : public SpecialClickerContext {
public:
    explicit GateClicker(SceneLayer layer) : _layer(layer) {}

protected:
    SpecialClickerType Type() const override { return Type::Gate; }
    void Subscribe(const UserReadGuard& user) override {
        Subscriber.Enable(user.Sector().OnBuildingFinished);
        Subscriber.Enable(user.Sector().OnBuildingsRemoved);
    }
    void Show(const UserReadGuard& user, const SceneObject&) override {
        const bool isFuture = _layer == SceneLayer::Future;
        const auto slotKind = isFuture ? std::optional(SlotKindId::FutureWall) : std::nullopt;
        ShowCount(user.Sector().GetSectorDefence(slotKind, _layer), /*isZeroShown=*/!isFuture);
    }

private:
    const SceneLayer _layer;
};

/// The bubble above the logistics centre, where the player exchanges gifts with friends from Facebook. Shows that gifts
/// have arrived, that the player can send some, or that the player must first sign in to Facebook.
class GiftsClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override {
        AppViewModel::Forms()->Open(
            New<ViralityState>(FacebookHelper::IsConnected() ? ViralityTab::Gifts : ViralityTab::ViralityInfo));
    }

protected:
    SpecialClickerType Type() const override { return Type::LogisticCenter; }
    void Subscribe(const UserReadGuard& user) override {
        Subscriber.Enable(user.Stats().OnFreeGiftsChanged);
        Subscriber.Enable(user.Stats().OnFreeGiftRecipientsChanged);
        Subscriber.Enable(user.Stats().OnAchievementsChanged);
        Subscriber.Enable(AppModel::Social().Facebook->OnLogInOut);
        Subscriber.Enable(AppModel::Social().Facebook->OnInit);
    }
    void Show(const UserReadGuard& user, const SceneObject&) override {
        const auto picture = GetPicture(user);
        ClickerVisibility.Set(picture != Type::None);
        ClickerIconIndex.Set(picture);
    }

private:
    /// The bubble has room for only one picture. Returns the picture for the most important thing that the player can
    /// do here, or `None` if there is nothing to do.
    static SpecialClickerType GetPicture(const UserReadGuard& user) {
        const auto& network = *AppModel::Social().Facebook;
        const auto& achievements = user.Stats().Achievements();
        // Collecting a reward for invited friends is the most important.
        const bool hasPrize = achievements && achievements.Any([](const auto& achievement) {
            return achievement->IsPrizeAvailable && (achievement->TypeId == AchievementTypeId::FriendsRegistered ||
                                                     achievement->TypeId == AchievementTypeId::FriendsReached15);
        });
        if (hasPrize) return Type::LogisticCenter;
        if (!network.IsConnected()) {
            const auto account = AppModel::Auth().GetCurrent();
            const bool canLogIn = FacebookHelper::CanUse() && Features()->FacebookInvitationsEnabled;
            return canLogIn && account && account->FacebookCredentials ? Type::FriendsLogin : Type::None;
        }
        const auto friends = network.Friends();
        const bool hasFriends =
            friends && friends.Any([](const auto& each) { return !String::IsNullOrEmpty(each->SocialId()); });
        if (!hasFriends && network.CheckInvitationDate()) return Type::GiftsToSend;
        const auto& gifts = user.Stats().FreeGifts();
        if (!gifts) return Type::None;
        constexpr int32_t MaxAcceptedPerDay = 10;
        if (gifts->AcceptedToday < MaxAcceptedPerDay && !gifts->Gifts.IsNullOrEmpty()) return Type::LogisticCenter;
        return hasFriends && gifts->SentToSocialIdsToday.IsNullOrEmpty() ? Type::GiftsToSend : Type::None;
    }
};

/// The bubble above the consulate, where the members of an alliance help each other. Shows only one thing: a request
/// for help, for example with a construction. If there is none, shows a joint attack that the player can join. If there
/// is none either, shows a request to attack a tower or a city.
class ConsulateClicker : public SpecialClickerContext {
public:
    void OnClickClicker() override {
        if (_request && !EmbassyNavigation::IsDevelopmentRequest(*_request)) {
            _hasSeenAttackRequests = true;
            MarkAsDirty();
        }
        if (_request)
            Embassy::OpenRequests(*_request);
        else
            Embassy::Open(EmbassyTab::JointAttacks);
    }

protected:
    SpecialClickerType Type() const override { return Type::Consulate; }
    void Subscribe(const UserReadGuard& user) override {
        Subscriber.Enable(user.Alliance().Help().OnChanged);
        Subscriber.Enable(user.Alliance().CooperativeAttack().OnChanged);
    }
    void Show(const UserReadGuard& user, const SceneObject&) override {
        using enum AllianceHelpRequestTypeId;
        const auto& help = user.Alliance().Help();
        const auto firstOf = [&](std::initializer_list<AllianceHelpRequestTypeId> types) {
            const auto found =
                std::ranges::find_if(types, [&](auto type) { return help.GetAllianceRequestsCount(type) > 0; });
            return help.IsEnabled() && found != types.end() ? std::optional(*found) : std::nullopt;
        };
        _request = firstOf({Buildings, Technologies, InventoryItemDismantling, InventoryItemUpgrade, DragonAbility});
        const bool hasAttacks = !_request && HasJointAttacks(user);
        if (!_request && !hasAttacks && !_hasSeenAttackRequests) _request = firstOf({AttackTower, AttackAllianceCity});
        ClickerVisibility.Set(_request || hasAttacks);
    }

private:
    /// Returns true if there are joint attacks that the player may join. Members with the rank `Trainee` may not. Lower
    /// numbers are higher ranks.
    static bool HasJointAttacks(const UserReadGuard& user) {
        const auto& alliance = user.Alliance();
        const auto rank = alliance.HasAlliance() ? alliance.UserRankId() : std::nullopt;
        return CooperativeAttackRules::IsEnabled() && rank && *rank < AllianceMemberRankId::Trainee &&
               !alliance.CooperativeAttack().GetAllianceCooperativeAttacks().IsNullOrEmpty();
    }

    /// The type of the request that the bubble shows, or null if the bubble shows a joint attack or is hidden.
    std::optional<AllianceHelpRequestTypeId> _request;
    /// True after the player has opened the requests for attacks. The bubble doesn't show these requests again.
    bool _hasSeenAttackRequests = false;
};

}

/// Each class shows other information, for example the progress of a training.
Ref<SpecialClickerContext> SpecialClickerContext::For(int32_t buildingTypeId) {
    switch (buildingTypeId) {
    case BuildingTypeId::BuildingIdIndustrialRadar: return New<RadarClicker>();
    case BuildingTypeId::BuildingIdLogisticsCenter: return New<GiftsClicker>();
    case BuildingTypeId::BuildingIdResearchCenter: return New<ResearchClicker>();
    case BuildingTypeId::BuildingIdHospital:
    case BuildingTypeId::BuildingIdMainHospital: return New<HospitalClicker>();
    case BuildingTypeId::BuildingIdCommandCenter: return New<GarrisonClicker>(Type::CommandCenter);
    case BuildingTypeId::BuildingIdBunker: return New<GarrisonClicker>(Type::Bunker);
    case BuildingTypeId::BuildingIdConsulate: return New<ConsulateClicker>();
    case BuildingTypeId::BuildingLightBarracksBooster:
    case BuildingTypeId::BuildingHeavyBarracksBooster:
    case BuildingTypeId::BuildingTankDepotBooster:
    case BuildingTypeId::BuildingLightAirfieldBooster: return New<TroopsTierClicker>();
    case BuildingTypeId::BuildingIdDefenseCenter: return New<TrapsClicker>();
    case BuildingTypeId::FutureGate: return New<GateClicker>(SceneLayer::Future);
    default: break;
    }
    if (const auto training = TrainingClicker::TryMake(buildingTypeId)) return training;
    if (std::ranges::find(BuildingTypeId::BuildingIdsGates, buildingTypeId) !=
        std::end(BuildingTypeId::BuildingIdsGates))
        return New<GateClicker>(SceneLayer::Default);
    return New<SpecialClickerContext>();
}

}
