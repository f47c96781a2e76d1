#include "screens/features/FeaturesAggregatorContext.h"

#include <algorithm>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceActivityWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/BuildingKinds.h"
#include "model/config/BuildingTypeId.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticData.h"
#include "model/heroes/SkillWrapper.h"
#include "model/messages/MessageWrapper.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/FormOpener.h"
#include "screens/forms/FormTabs.h"
#include "screens/forms/MarketStates.h"
#include "screens/profile/WisdomHelper.h"
#include "screens/scene/map/GlobalMapSectorsHelper.h"
#include "screens/scene/navigation/NavigationNews.h"
#include "screens/tournaments/GlobalEventsHelper.h"
#include "screens/troops/LocationsHelper.h"
#include "services/text/LocalizedText.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IDialogManager.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(FeatureItemContext, Context,
    FIELD(FeatureTypeId), FIELD(Name), FIELD(IsDisabled), FIELD(Amount), FIELD(HasNews), FIELD(HasReward),
    FIELD(IsShutdown), METHOD(OnClick))
VANTREL_TYPE(FeaturesAggregatorContext, FormContextBase, FIELD(Features), METHOD(OnSettingsClick))

/// Returns the type of building that the feature requires, or 0 if it requires none.
static int32_t GetBuilding(FeatureTypes type) {
    switch (type) {
    case FeatureTypes::Generals: return BuildingTypeId::BuildingIdGeneralHeadquarters;
    case FeatureTypes::SkillPoints: return BuildingTypeId::BuildingIdSkillPointCenter;
    case FeatureTypes::Dragon: return BuildingTypeId::BuildingIdDragon;
    case FeatureTypes::Alliances: return BuildingTypeId::BuildingIdConsulate;
    case FeatureTypes::Raids:
    case FeatureTypes::TemporaryEvents: return BuildingTypeId::BuildingIdIndustrialRadar;
    default: return 0;
    }
}

static int32_t GetUserLevelForBuilding(int32_t building) {
    const auto& sale = StaticData::GetObjectType(building)->SaleableInfo;
    const auto level = sale ? sale->GetLevelInfo(1) : nullptr;
    return level ? level->RequiredUserLevel.value_or(0) : 0;
}

static int32_t GetRequiredLevel(FeatureTypes type) {
    if (type == FeatureTypes::TemporaryEvents) return Features()->GlobalEventsRangeLevel;
    return type == FeatureTypes::Generals ? GetUserLevelForBuilding(GetBuilding(type)) : 0;
}

/// Returns true if the player must build something before they can use the feature.
static bool LacksBuilding(const UserReadGuard& user, FeatureTypes type) {
    const auto building = GetBuilding(type);
    // Raids require the radar. But if the player already has raids, the player can use them without the radar.
    const bool hasRaids = type == FeatureTypes::Raids && LocationsHelper::CountRaids(user, /*isFuture=*/false) > 0;
    return building && !hasRaids && !user.Sector().GetBuildingByType(building, /*minLevel=*/0);
}

static bool NeedsMap(FeatureTypes type) { return type == FeatureTypes::Raids || type == FeatureTypes::TemporaryEvents; }

static bool HasEvents(const UserReadGuard& user) {
    const auto events = GlobalEventsHelper::GetGlobalEventData(user);
    return events.ActiveEventsCount > 0 || events.CompletedEventsCount > 0;
}

/// Shows a feature of the game, and whether the player can already use it.
void FeatureItemContext::Set(const UserReadGuard& user, FeatureTypes type) {
    FeatureTypeId.Set(type);
    Name.SetLocalizedValue(Format("forms-featuresAgregator-{0}", type));
    const bool isLevelTooLow = user.Experience().Level() < GetRequiredLevel(type);
    const bool lacksMap = NeedsMap(type) && !GlobalMapSectorsHelper::IsMapAllowed();
    const bool lacksEvents = type == FeatureTypes::TemporaryEvents && !HasEvents(user);
    IsDisabled.Set(isLevelTooLow || LacksBuilding(user, type) || lacksMap || lacksEvents);
    ShowNews(user, type);
}

/// Shows a badge on the button: a number, for example of unread messages, "!" for a reward, or a dot for a discount.
/// All badges have the same place. So if a completed event shows "!", the number is 0, which hides it. The number is
/// also 0 if the player can't use the feature yet.
void FeatureItemContext::ShowNews(const UserReadGuard& user, FeatureTypes type) {
    const auto events = type == FeatureTypes::TemporaryEvents ? GlobalEventsHelper::GetGlobalEventData(user)
                                                              : GlobalEventsHelper::Summary();
    const bool hasCompletedEvent = !IsDisabled && events.CompletedEventsCount > 0;
    const auto countNews = [&] {
        if (IsDisabled || hasCompletedEvent) return 0;
        switch (type) {
        case FeatureTypes::News: return user.Messages().GetGlobalMessagesUnreadCount();
        case FeatureTypes::Raids: return LocationsHelper::CountRaids(user, /*isFuture=*/false);
        case FeatureTypes::TemporaryEvents: return events.ActiveEventsCount;
        default: return 0;
        }
    };
    Amount.Set(countNews());
    // After an active day of the alliance, each member can claim a reward. An alliance that stays inactive will be
    // deleted. The button `Alliances` shows the reward, or otherwise a warning before the deletion.
    const auto& activity = user.Alliance().Activity();
    const bool showsActivity = type == FeatureTypes::Alliances && activity.IsEnabled();
    const bool hasActivityReward = showsActivity && activity.HasActiveAward();
    const auto hasNews = [&] {
        switch (type) {
        case FeatureTypes::BlackMarket: return NavigationNews::HasDiscount(user);
        case FeatureTypes::TroopsTraining: return NavigationNews::HasTroopsDiscount(user);
        case FeatureTypes::WisdomPoints:
            return Features()->WisdomSkills->Discount > 0 || WisdomHelper::HasNewWisdomSkill(user);
        case FeatureTypes::SkillPoints: {
            const auto& skills = user.Skills();
            return !IsDisabled && skills.Points() > 0 && !skills.IsSkillResearching() && !skills.AllSkillsResearched();
        }
        default: return hasActivityReward || hasCompletedEvent;
        }
    };
    HasNews.Set(hasNews());
    HasReward.Set(hasActivityReward || hasCompletedEvent);
    IsShutdown.Set(showsActivity && !hasActivityReward && activity.GetClanShutdownTime());
}

void FeatureItemContext::Explain(FeatureTypes type) {
    const auto dialogs = AppViewModel::Dialogs();
    const auto building = GetBuilding(type);
    const auto user = AppModel::ReadUser();
    const bool isBuilt = !LacksBuilding(user, type);
    const int32_t requiredLevel = std::max(GetRequiredLevel(type), isBuilt ? 0 : GetUserLevelForBuilding(building));
    const bool isLowLevel = user.Experience().Level() < requiredLevel;
    const auto freeSlot = isBuilt ? std::nullopt : user.Sector().GetTargetSlot(building);
    if (isLowLevel) return dialogs->OpenMessageBox(Localized("forms-featuresAgregator-needsLevel", requiredLevel));
    // The player's level is high enough, and the building exists. So the reason must be one of the other two that `Set`
    // checks: the base has no place on the map yet, or there are no events.
    if (isBuilt)
        return dialogs->OpenMessageBox(Localized(GlobalMapSectorsHelper::IsMapAllowed()
                                                     ? "forms-featuresAgregator-noEvents"
                                                     : "forms-featuresAgregator-radarMapAllow"));
    if (!freeSlot) return dialogs->OpenMessageBox(Localized("forms-featuresAgregator-noPlace"));
    const auto name = LocalizedText::TextOf(StaticData::GetObjectType(building)->Name);
    vantrel::Ask(Localized("forms-featuresAgregator-needsBuilding", name), [building, freeSlot] {
        const auto state = New<BuildingShopState>();
        state->SlotId = freeSlot;
        state->PriorityBuildingId = state->ScrollBuildingId = building;
        AppViewModel::Forms()->Open(state);
    });
}

static void OpenSettings() {
    AppViewModel::Forms()->Open(FormType::SettingsForm, FormNavigation::OpenTab(FormTabs::Options));
}

/// Opens the screen of the feature. If the player can't use it yet, explains what is missing.
void FeatureItemContext::OnClick() {
    const auto type = FeatureTypes{FeatureTypeId.Value()};
    if (IsDisabled) return Explain(type);
    const auto forms = AppViewModel::Forms();
    const auto openTab = [&](FormType form, int32_t tab) { forms->Open(form, FormNavigation::OpenTab(tab)); };
    // Opens the screen if its building is finished. Otherwise shows the requirements for the building.
    const auto openBuilt = [&](const ToOpen<FormType>& screen) {
        FormManagerExtensions::OpenIfBuilt(GetBuilding(type), screen);
    };
    switch (type) {
    case FeatureTypes::Generals: return openBuilt(New<GeneralsCenterState>());
    case FeatureTypes::WisdomPoints: return openTab(FormType::CurrentUserInfoForm, FormTabs::Wisdom);
    case FeatureTypes::SkillPoints: return openBuilt(FormType::ObeliskForm);
    case FeatureTypes::Dragon: return openBuilt(FormType::DragonInfoForm);
    case FeatureTypes::Champion: return openTab(FormType::CurrentUserInfoForm, FormTabs::HeroItems);
    case FeatureTypes::Bunker: return openTab(FormType::BunkerForm, FormTabs::BunkerTroops);
    case FeatureTypes::Research:
        return forms->Open(New<ScientificCenterState>(ScientificCenterTab::TechTree1, /*scrollTop=*/true));
    case FeatureTypes::Settings: return OpenSettings();
    case FeatureTypes::Alliances: return Embassy::OpenAlliance();
    case FeatureTypes::BlackMarket:
        return forms->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::StrategyTroops));
    case FeatureTypes::TroopsTraining: return forms->Open(FormType::UnitShopForm);
    case FeatureTypes::Raids: return LocationsHelper::OpenRaids();
    case FeatureTypes::TemporaryEvents: return forms->Open(FormType::TournamentSelectorForm);
    case FeatureTypes::Ranking: return forms->Open(FormType::RatingsForm);
    case FeatureTypes::News: return openTab(FormType::SettingsForm, FormTabs::News);
    }
}

/// Lists the features of the game. Leaves out features that the server has switched off, and features that need a
/// building that doesn't exist on this server.
void FeaturesAggregatorContext::Refresh(const UserReadGuard& user) {
    TitleText.SetLocalizedValue("forms-featuresAgregator-title");
    const auto features = vantrel::Features();
    auto types = List<FeatureTypes>::New();
    for (const auto& member : EnumTableOf<FeatureTypes>().members) {
        const auto type = static_cast<FeatureTypes>(member.value);
        if (type == FeatureTypes::Generals && !features->Generals->Enabled) continue;
        if (type == FeatureTypes::WisdomPoints && !features->WisdomSkills->Enabled) continue;
        if (type == FeatureTypes::Dragon && !features->Dragon->Enabled) continue;
        if (const auto building = GetBuilding(type); building && !StaticData::GetObjectType(building)) continue;
        types.Add(type);
    }
    Features->Set(user, types);
}

void FeaturesAggregatorContext::OnSettingsClick() { OpenSettings(); }

}
