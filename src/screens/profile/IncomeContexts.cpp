/*
 * Explains the player's income: for each resource it shows the amount, the hourly rate and a list
 * of what raises or lowers that rate. `IncomeContext` chooses the resources, and
 * `ResourceIncomeContext::Set` fills one entry for each. `GetBonuses` collects the lines together
 * with their sums. `Set` uses the sums to work back from the total production to that of the mines
 * alone, so a bonus missing from the sums would distort that number. Upkeep lines come last.
 */
#include "screens/profile/IncomeContexts.h"

#include <cmath>

#include "base/Register.h"
#include "model/alliance/AllianceCityTechnologyWrapper.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/BuildingTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/economy/BoostTypeId.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/FutureCityWrapper.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectWrapper.h"
#include "model/heroes/GeneralIds.h"
#include "model/heroes/GeneralsWrapper.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/WisdomWrapper.h"
#include "model/market/VipWrapper.h"
#include "model/player/ConstructionData.h"
#include "model/player/ExperienceWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceBoosts.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/purchase/BuyAndUseItemParamsBuilder.h"
#include "screens/troops/TroopsLocalizationHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

VANTREL_TYPE(IncomeBonusContext, Context, FIELD(Name), FIELD(Value))
VANTREL_TYPE(ResourceIncomeContext, Context,
    FIELD(Picture), FIELD(Amount), FIELD(Progress), FIELD(PerHour), FIELD(IsLoss), FIELD(IsOpen), FIELD(Bonuses),
    FIELD(CanBoost), METHOD(OnClick), METHOD(OnBoost))
VANTREL_TYPE(IncomeContext, RefreshableContext, FIELD(Resources))

/// A resource, and the types of boosts, effects, wisdom skills and generals' skills that increase its production. If a
/// type isn't set, the resource has no such bonus.
struct ResourceIncomeContext::Resource {
    ResourceTypeId Type;
    // The zero value of each type below means "not set".
    BoostTypeId Boost{};
    EffectTypeId BoostItems{}, Effect{};
    WisdomSkillBonusType Wisdom{};
    GeneralSkillTypeId Skill{};
};

// The entries appear on the screen in this order. The two effect types are easy to confuse: the
// first one finds items for the boost button, the second one finds effects that raise production.
// The array is static, so contexts can keep pointers to its entries.
static const ResourceIncomeContext::Resource All[] = {
    {ResourceTypeId::GoldMoney},
    {ResourceTypeId::Uranium, BoostTypeId::ResourcesUranium, EffectTypeId::UraniumMiningBoost,
     EffectTypeId::UraniumProduction, WisdomSkillBonusType::UraniumProduction, GeneralSkillTypeId::UraniumProduction},
    {ResourceTypeId::Titanite, BoostTypeId::ResourcesTitanite, EffectTypeId::TitaniteMiningBoost,
     EffectTypeId::TitaniteProduction, WisdomSkillBonusType::TitanitProduction, GeneralSkillTypeId::TitaniumProduction},
    {ResourceTypeId::Money, BoostTypeId::ResourcesMoney, EffectTypeId::MoneyMiningBoost, EffectTypeId::MoneyProduction,
     WisdomSkillBonusType::MoneyProduction, GeneralSkillTypeId::MoneyProduction},
    {ResourceTypeId::FuturePlasma, BoostTypeId::ResourcesFuturePlasma, EffectTypeId::FuturePlasmaMiningBoost},
};

void IncomeBonusContext::Set(const State& state) {
    Name.Set(state.Name);
    Value.Set(state.Value);
}

static String PerHourText(double amount) {
    // In the default rounding mode, halves go to the even number, so 2.5 becomes 2. `RoundAsShown`
    // rounds halves away from zero instead.
    return Localized("forms-userInfo-perHour", FormatHelper::Amount(std::nearbyint(amount)));
}

/// Rounds a percentage to one decimal place for display.
static double RoundAsShown(double percent) { return std::round(percent * 10) / 10; }

/// The bonuses that increase the production of a resource. There is a line of text for each bonus. The sums are needed
/// to calculate the production without bonuses.
class BonusList {
public:
    List<IncomeBonusContext::State> Lines = List<IncomeBonusContext::State>::New();
    // Two separate sums, because they multiply each other. With 20 for buildings and 50 for the
    // others, the factor is 1.2 * 1.5 = 1.8, while a single sum would give 1.7.
    double Buildings = 0, Others = 0;  // in percent
    double PerHour = 0;                // income that doesn't come from mines

    // `Add` returns the exact percentage, so the sums don't contain the rounding of the displayed
    // text.
    void AddBuilding(const String& name, double percent) { Buildings += Add(name, percent); }
    void AddPercent(const String& name, double percent) { Others += Add(name, percent); }
    void AddPercent(const char* name, double percent) { AddPercent(Localized(name), percent); }
    void AddAmount(const char* name, double amount) {
        // An amount of zero or less gets no line and isn't added to the sum.
        if (amount <= 0) return;
        PerHour += amount;
        Lines.Add({Localized(name), PerHourText(amount)});
    }

private:
    // A percentage of zero or less gets no line either, but it is still returned and so still
    // counts in the sum.
    double Add(const String& name, double percent) {
        if (percent > 0)
            Lines.Add({name, Localized("forms-global-variableWithPercentageAndPlus", RoundAsShown(percent))});
        return percent;
    }
};

/// Lists everything that increases the production of a resource.
static BonusList GetBonuses(const UserReadGuard& user, const ResourceIncomeContext::Resource& resource) {
    // Reads the amount for this resource. Missing data counts as 0.
    const auto of = [&](const auto& amounts) { return amounts ? amounts->FromType(resource.Type) : 0; };
    BonusList bonuses;
    for (const auto& building : user.Sector().GetActiveBuildings()) {
        // Broken buildings give no bonus.
        if (building->BuildingInfo && building->BuildingInfo->Broken) continue;
        const auto level = building->GetBuildingLevelInfo();
        // The acceleration is a fraction, so 0.25 becomes 25 percent.
        if (level)
            bonuses.AddBuilding(LocalizedText::TextOf(building->Type()->Name), of(level->MiningAcceleration) * 100);
    }
    const auto& construction = *user.ConstructionData();
    double boosts = 0;
    TimeSpan boosted;
    if (construction.ResourceMiningBoosts)
        for (const auto& boost : construction.ResourceMiningBoosts)
            if (boost->TypeId == resource.Boost && boost->LeftTime() > TimeSpan()) {
                // All running boosts share one line, with the sum of their percentages and the
                // longest remaining time. For example, 10% for 2 hours and 20% for 5 hours appear
                // as 30% and 5 hours.
                boosts += boost->BoostPercentage;
                boosted = std::max(boosted, boost->LeftTime());
            }
    // Without a running boost the percentage is 0, so the line with its empty time doesn't appear.
    bonuses.AddPercent(Localized("forms-userInfo-income-boost",
                                 FormatHelper::GetDateTimeString(boosted, DateFormatModes::ThreeValues)),
                       boosts);
    // The total from `GetResourceMiningBoost` includes the boosts counted above, so they are
    // subtracted to avoid counting them twice. With a total of 0.5 and boosts of 30, technologies
    // give 50 - 30 = 20 percent.
    const double technologies = of(construction.GetResourceMiningBoost()) * 100 - boosts;
    if (Features()->ProductionTechnologiesEnabled)
        bonuses.AddPercent("forms-userInfo-income-technologies", technologies);
    else
        bonuses.Others += technologies;  // the line is hidden, but the bonus still increases the production
    // Plasma gets none of the bonuses in this block, not even those for all resources.
    if (resource.Type != ResourceTypeId::FuturePlasma) {
        bonuses.AddPercent("forms-userInfo-income-vip", of(user.Vip().GetResourcesMiningBonus()));
        double skin = 0, effects = 0;
        // Adds the effects for all resources to those for this one.
        for (const auto type : {EffectTypeId::AllResourcesProductionAcceleration, resource.Effect}) {
            skin += user.Effect().GetPowerEffect(type, EffectSource::TemporarySector, std::nullopt,
                                                 /*unlessThisSource=*/false);
            effects += user.Effect().GetPowerEffect(type);
        }
        bonuses.AddPercent("forms-defenseDepot-source-skin", skin);
        // `effects` covers all sources, including the skin, which already has its own line. With
        // 25 in total and 10 from the skin, the lines show 10 and 15, and the sum stays 25.
        bonuses.AddPercent("forms-userInfo-income-effects", effects - skin);
        if (Features()->WisdomSkills->Enabled)
            bonuses.AddPercent("forms-userInfo-income-wisdom",
                               user.Wisdom().GetBonus(WisdomSkillBonusType::AllResourcesProduction) +
                                   user.Wisdom().GetBonus(resource.Wisdom));
        if (Features()->AllianceCitiesEnabled)
            bonuses.AddPercent("forms-userInfo-income-alliance",
                               of(user.Alliance().Tactics().GetResourcesProductionBonus()));
    }
    // From here on the bonuses are amounts per hour. They go into `PerHour` and not into the
    // percentages.
    bonuses.AddAmount("forms-userInfo-income-discoveries", of(construction.BonusResources));
    bonuses.AddAmount("forms-userInfo-income-outside", of(user.ExternalBuildings().GetMineResources()));
    double generals = 0;
    // Without this check, a resource that has no such skill would ask for the power of the zero
    // value.
    if (resource.Skill != GeneralSkillTypeId{})
        for (const auto id : user.Generals().ActiveGenerals())
            if (const auto general = user.Generals().Get(id))
                generals += user.Generals().GetGeneralPower(*general, resource.Skill);
    bonuses.AddAmount("forms-userInfo-income-generals", generals);
    return bonuses;
}

/// Adds a line for each bonus that reduces the upkeep of troops, in percent.
static void AddUpkeepReductions(const UserReadGuard& user, List<IncomeBonusContext::State>& lines) {
    // These lines are only for display. Nothing is summed, because the upkeep that the caller
    // passes on already comes from the final income.
    const auto add = [&](const String& name, double percent) {
        if (percent > 0) lines.Add({name, Localized("forms-userInfo-income-lessUpkeep", RoundAsShown(percent))});
    };
    const auto& construction = *user.ConstructionData();
    if (Features()->ConsumptionBoostsEnabled)
        if (const auto boosts = construction.GetActiveConsumptionBonusBoosts(BoostSource::All))
            for (const auto& boost : boosts)
                add(Localized("forms-userInfo-income-boost",
                              FormatHelper::GetDateTimeString(boost->Until - user.Normalization().Time(),
                                                              DateFormatModes::ThreeValues)),
                    boost->BoostPercentage);
    // The base value and the separate entries are added up and shown as one line for buildings.
    double byBuildings = construction.ConsumptionBonusPercent;
    if (construction.ConsumptionBonusPercents)
        for (const auto& [_, percent] : construction.ConsumptionBonusPercents) byBuildings += percent;
    add(Localized("forms-userInfo-income-buildings"), byBuildings);
    add(Localized("forms-obelisk-title"), user.Experience().GetResourcesConsumptionBonus());
    add(Localized("forms-userInfo-income-alliance"),
        user.Alliance().City().Technology().GetResourcesConsumptionBonusPercent());
    add(Localized("forms-userInfo-income-wisdom"),
        user.Wisdom().GetBonus(WisdomSkillBonusType::TroopsConsumptionBonus));
}

/// Adds lines for the upkeep of buildings and of each group of troops. Also adds the bonuses that reduce the upkeep.
/// `upkeep` is the total per hour.
static void AddUpkeep(const UserReadGuard& user, double upkeep, List<IncomeBonusContext::State>& lines) {
    // `upkeep` is positive, but the part for troops (`ResourcesConsumedByTroops`) is a negative number. So the sum of
    // both is the upkeep of buildings.
    const double upkeepOfBuildings = upkeep + user.Resources().ResourcesConsumedByTroops->Money;
    if (upkeepOfBuildings >= 1)
        lines.Add({Localized("forms-userInfo-income-upkeepOf", Localized("forms-userInfo-income-buildings")),
                   PerHourText(-upkeepOfBuildings)});
    const auto reductions = user.Troops().GetConsumptionBonusByGroups();
    using enum TroopsGroupId;
    for (const auto group : {Infantry, Armoured, Artillery, Aerospace, Robots}) {
        // The pure consumption is negative and doesn't include the group's reduction yet. With
        // -1000 and a reduction of 15 percent, the line shows -850. A group without an entry in
        // `reductions` has no reduction.
        const double money =
            user.Troops().GetPureTroopsConsumption(group)->Money * (1 - reductions.GetValueOrDefault(group) / 100);
        // Skips groups that cost nothing.
        if (money < 0)
            lines.Add({Localized("forms-userInfo-income-upkeepOf",
                            Localized(TroopsLocalizationHelper::GetTroopsGroupIdTitle(group).CStr())),
                       PerHourText(money)});
    }
    AddUpkeepReductions(user, lines);
}

/// Shows how much of a resource the player has, and where the income comes from. Gold has no income, so only shows the
/// amount.
void ResourceIncomeContext::Set(const UserReadGuard& user, const Resource* resource) {
    // `OnBoost` needs the resource later, so the pointer must stay valid after this call. It does,
    // because it points into `All`.
    _resource = resource;
    const auto type = resource->Type;
    const bool isProduced = type != ResourceTypeId::GoldMoney;
    // Rounded down, so that the screen doesn't show more than the player has.
    const double amount = std::floor(user.Resources().Raw()->FromType(type)),
                 limit = user.Resources().ResourcesLimit->FromType(type);
    Picture.Set(vantrel::ToString(type));
    Amount.Set(isProduced ? Format("{0} / {1}", FormatHelper::Amount(amount),
                                   FormatHelper::Amount(limit))
                          : FormatHelper::Amount(amount));
    // The amount can exceed the limit, so the bar stops at 1. A limit of 0 gives an empty bar
    // instead of a division by zero.
    Progress.Set(isProduced && limit > 0 ? std::min(amount / limit, 1.0) : 0);
    const double perHour = user.Resources().ResourcesPerHour->FromType(type);
    PerHour.Set(isProduced ? PerHourText(perHour) : String(""));
    IsLoss.Set(perHour < 0);
    // The boost button appears only if `Build` finds something to offer for this resource.
    CanBoost.Set(isProduced && BuyAndUseItemParamsBuilder::Build(resource->BoostItems));
    // Clears the lines, since the entry may have shown another resource before.
    if (!isProduced) return Bonuses->Clear();

    auto bonuses = GetBonuses(user, *resource);
    // `ResourcesMiningPerHour` includes all bonuses. To get the production of the mines alone, remove the percentages
    // first, and then the income that doesn't come from mines.
    const double mined = user.Resources().ResourcesMiningPerHour->FromType(type);
    const double factor = (1 + bonuses.Buildings / 100) * (1 + bonuses.Others / 100);
    // With 1980 mined, a factor of 1.8 and 100 per hour from other sources, the mines alone give
    // 1980 / 1.8 - 100 = 1000. The order matters, because the percentages also apply to those 100.
    // A negative result is shown as 0.
    const double minedWithoutBonuses = std::max(mined / factor - bonuses.PerHour, 0.0);
    // Inserted at the front, because this number is known only after the bonuses have been
    // collected.
    bonuses.Lines.Insert(0, {Localized("forms-userInfo-income-mines"), PerHourText(minedWithoutBonuses)});
    // `ResourcesPerHour` is the income after the upkeep of troops and buildings was paid. So the difference between the
    // two numbers is the upkeep.
    const double upkeep = mined - user.Resources().ResourcesPerHour->FromType(type);
    // Differences below 1 per hour are ignored, so tiny fractions don't add a line.
    if (upkeep >= 1) {
        // Only money has its upkeep broken down. The parts are added before the total, so the
        // total is the last line.
        if (type == ResourceTypeId::Money) AddUpkeep(user, upkeep, bonuses.Lines);
        bonuses.Lines.Add({Localized("forms-userInfo-income-upkeep"), PerHourText(-upkeep)});
    }
    Bonuses->Set(bonuses.Lines);
}

void ResourceIncomeContext::OnBoost() {
    // Builds the offer again at the time of the click, rather than keeping the one that `Set` used
    // for `CanBoost`.
    BuyAndUseItemParamsBuilder::Offer(BuyAndUseItemParamsBuilder::Build(_resource->BoostItems));
}

void IncomeContext::Refresh(const UserReadGuard& user) {
    auto shown = List<const ResourceIncomeContext::Resource*>::New();
    // The loop variable must be a reference. The address of a copy would be invalid after each
    // step, but the contexts keep these pointers.
    for (const auto& resource : All)
        if (resource.Type != ResourceTypeId::FuturePlasma || user.FutureCity().FutureCityAvailable())
            shown.Add(&resource);
    Resources->Set(user, shown);
}

}
