/*
 * Turns amounts of resources into rows that a screen can show, for prices, for rewards and for the
 * header with the player's stock. Each row holds a formatted amount, a mark for whether the player
 * has enough, and its own visibility. Prices are rounded up first, then pass through the `Set`
 * overload for plain resources. The overload that takes a user runs that one first and then fills
 * the rows for blocks and upgrade items. The header feeds the same rows from the player's account
 * on each refresh and adds production and fill levels.
 */
#include "screens/controls/ResourcesContext.h"

#include <cmath>

#include "base/Number.h"
#include "base/Register.h"
#include "core/AppModel.h"
#include "model/army/TroopsLevelWrapper.h"
#include "model/config/SaleableTypeInfo.h"
#include "model/economy/ExternalBuildingsWrapper.h"
#include "model/economy/UserFutureCityData.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserPromotionOffer.h"
#include "model/messages/InvitationWrapper.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserGameData.h"
#include "model/player/UserReadGuard.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "model/settings/SectorSettings.h"
#include "screens/forms/FormOpener.h"
#include "screens/purchase/MiniBankHelper.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "viewmodel/AppViewModel.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {

VANTREL_TYPE(ResourceContext, Context, FIELD(Value), FIELD(Visibility), FIELD(IsEnough))
VANTREL_TYPE(ResourcesContext, Context,
    FIELD(Money), FIELD(Uranium), FIELD(Titanite), FIELD(GoldMoney), FIELD(ProtoCrystals), FIELD(SkillPoints),
    FIELD(Biochips), FIELD(ConstructionBlocks), FIELD(ConstructionItems), FIELD(Topazes), FIELD(FuturePlasma),
    FIELD(UpgradeBuilding), FIELD(UpgradeTechnology1), FIELD(UpgradeTechnology2), FIELD(Visibility))
VANTREL_TYPE(HeaderResourcesContext, RefreshableContext,
    FIELD(Resources), FIELD(ScrewsCount), FIELD(LevelUpPointsCount), FIELD(SteelFilled), FIELD(GoldFilled),
    FIELD(MeatFilled), FIELD(FuturePlasmaFilled), FIELD(IsExtended), FIELD(BattleExpEnabled), FIELD(TopazesEnabled),
    FIELD(FuturePlasmaEnabled), FIELD(UraniumProduction), FIELD(TitaniteProduction), FIELD(MoneyProduction),
    FIELD(IsMoneyFalling), METHOD(OnExtend), METHOD(OnBank), METHOD(OnTopazesBank))

/// Shows an amount of a resource, followed by `postValue`. `isEnough` is false if the player lacks this resource. An
/// amount of 0 is hidden unless `needShowEmpty` is true.
void ResourceContext::SetValue(double value, const String& postValue, bool isEnough, bool needShowEmpty) {
    // Set this before the check for unchanged values below. The player's stock can change while
    // the price stays the same, and the mark must still follow it.
    IsEnough.Set(isEnough);
    constexpr double Limit = 2e9;  // fits into an int
    // Casting a double that doesn't fit into an int is undefined behavior, so clamp first: 3e9
    // becomes 2000000000. The cast drops the fraction, so 0.9 becomes 0 and counts as an empty
    // amount.
    const auto amount = static_cast<int32_t>(std::clamp(value, -Limit, Limit));
    // A null text and an empty text become the same value here, so that both are stored and
    // formatted alike.
    const auto post = String::IsNullOrEmpty(postValue) ? String("") : postValue;
    const bool hidesEmpty = !needShowEmpty;
    // Skips formatting when nothing that is compared here differs. `Format` and
    // `NumbersProcessing` aren't compared, so set them before the first amount. A later change to
    // them shows up only together with a new amount, text or hiding mode.
    const bool isUnchanged = amount == _value && post == _postValue && hidesEmpty == _isHideEmpty;
    if (isUnchanged) return;
    _value = amount;
    _postValue = post;
    _isHideEmpty = hidesEmpty;
    const auto number = NumbersProcessing ? NumbersProcessing(amount) : FormatHelper::Amount(amount);
    Value.SetFormat(Format, number, post);
    Show();
}

// This lasts until the next `SetValue`, which replaces the mode with its own `needShowEmpty`.
void ResourceContext::SetHideEmpty(bool hideEmpty) {
    _isHideEmpty = hideEmpty;
    Show();
}

// With hiding on, negative amounts are hidden as well as 0. With hiding off, the row is visible
// whatever the amount is.
void ResourceContext::Show() { Visibility.Set(!_isHideEmpty || _value > 0); }

AdditionalResources AdditionalResources::Of(const SaleableLevelInfo* level) {
    AdditionalResources result;
    if (!level) return result;
    result.ConstructionBlocks = level->ConstructionBlockPrice;
    if (level->RequiredObjects)
        for (const auto& required : level->RequiredObjects)
            if (required->RequiredType == RequiredType::BlackMarketPackItem)
                result.SetPacks(required->TypeId, required->Count);
    return result;
}

AdditionalResources AdditionalResources::Of(int32_t packType, int32_t count) {
    AdditionalResources result;
    result.SetPacks(packType, count);
    return result;
}

// Assigns the count instead of adding to it, so a second call with the same type replaces the
// first count. Types other than these three leave everything unchanged.
void AdditionalResources::SetPacks(int32_t packType, int32_t count) {
    switch (BlackMarketPackType{packType}) {
    case BlackMarketPackType::UpgradeBuilding: UpgradeBuilding = count; break;
    case BlackMarketPackType::UpgradeTechnology1: UpgradeTechnology1 = count; break;
    case BlackMarketPackType::UpgradeTechnology2: UpgradeTechnology2 = count; break;
    }
}

// `Visibility` and `SetHideEmpty` work through this list. A new row must be added here too, or it
// won't make the whole context visible and won't follow the hiding mode.
List<Ref<ResourceContext>> ResourcesContext::Rows() const {
    return {Money, Uranium, Titanite, GoldMoney, ProtoCrystals, SkillPoints, Biochips, ConstructionBlocks,
            ConstructionItems, Topazes, FuturePlasma, UpgradeBuilding, UpgradeTechnology1, UpgradeTechnology2};
}

/// Shows the amount of each resource, and marks those that the player lacks. Hides construction blocks and upgrade
/// items, because the type `Resources` doesn't contain them.
void ResourcesContext::Set(const Ref<const vantrel::Resources>& resources, const Options& options) {
    // Keeps the object as it was passed, so `Resources()` returns null after a call with null,
    // although the rows then show amounts of 0.
    _resources = resources;
    const auto& amounts = resources ? *resources : *vantrel::Resources::Empty();
    // Without `Missing`, each type is missing 0, so the rows filled by `show` are marked as
    // enough. If `Missing` holds 30 money, only the money row is marked as lacking.
    const auto& missing = options.Missing ? *options.Missing : *vantrel::Resources::Empty();
    const auto show = [&](ResourceContext& row, ResourceTypeId type) {
        row.SetValue(amounts.FromType(type), options.PostValue, missing.FromType(type) <= 0,
                     options.VisibleEmptyTypes && options.VisibleEmptyTypes.Contains(type));
    };
    show(*Money, ResourceTypeId::Money);
    show(*Uranium, ResourceTypeId::Uranium);
    show(*Titanite, ResourceTypeId::Titanite);
    show(*GoldMoney, ResourceTypeId::GoldMoney);
    show(*Biochips, ResourceTypeId::Biochips);
    // The row and the resource type have different names here, but they mean the same resource.
    show(*ProtoCrystals, ResourceTypeId::BlackCrystals);
    show(*ConstructionItems, ResourceTypeId::ConstructionItems);
    show(*Topazes, ResourceTypeId::Topazes);
    show(*FuturePlasma, ResourceTypeId::FuturePlasma);
    // Skill points are never part of a price. If `Missing` is set, this is a price, so hide the skill points.
    const bool isPrice = options.Missing != nullptr;
    SkillPoints->SetValue(isPrice ? 0 : options.SkillPoints, options.PostValue, /*isEnough=*/!isPrice,
                          /*needShowEmpty=*/false);
    // Hide the rows for construction blocks and upgrade items. The other `Set` shows them.
    for (auto* row : {ConstructionBlocks.operator->(), UpgradeBuilding.operator->(), UpgradeTechnology1.operator->(),
                      UpgradeTechnology2.operator->()})
        row->SetValue(0, "", /*isEnough=*/false, /*needShowEmpty=*/false);
    // Reads the visibility of the rows, so it must come after all of them have been set.
    Visibility.Set(Rows().Any([](const auto& row) { return row->Visibility.Value(); }));
}

void ResourcesContext::Set(const UserReadGuard& user, const Ref<const vantrel::Resources>& resources,
                           const Options& options, const AdditionalResources& additional, bool enoughBlocks) {
    // Must come first, because it resets the rows for blocks and upgrade items to 0. Called later,
    // it would erase the amounts that are set below.
    Set(resources, options);
    ConstructionBlocks->SetValue(additional.ConstructionBlocks, options.PostValue, enoughBlocks,
                                 /*needShowEmpty=*/false);
    const auto show = [&](ResourceContext& row, BlackMarketPackType type, int32_t count) {
        // Compares the count with the player's items, so these rows don't depend on
        // `options.Missing`.
        row.SetValue(count, options.PostValue, user.BlackMarket().HasPackItems(static_cast<int32_t>(type), count),
                     /*needShowEmpty=*/false);
    };
    show(*UpgradeBuilding, BlackMarketPackType::UpgradeBuilding, additional.UpgradeBuilding);
    show(*UpgradeTechnology1, BlackMarketPackType::UpgradeTechnology1, additional.UpgradeTechnology1);
    show(*UpgradeTechnology2, BlackMarketPackType::UpgradeTechnology2, additional.UpgradeTechnology2);
    // The first `Set` decided the visibility while these rows were still 0. A price of only 5
    // blocks would therefore stay hidden without this line. It only ever turns the visibility on,
    // so it can't hide resources that are already shown.
    if (additional.Any()) Visibility.Set(true);
}

void ResourcesContext::SetPrice(const Ref<const vantrel::Resources>& price) {
    // Rounds a clone, because the price object is shared and must keep its exact value. Without
    // rounding up, `SetValue` would cut 10.2 to 10, while this shows 11. No `Missing` is passed,
    // so the resources aren't marked as lacking.
    Set(price ? price->Clone()->Ceiling() : nullptr);
}

void ResourcesContext::SetPrice(const UserReadGuard& user, const Ref<const vantrel::Resources>& price,
                                const AdditionalResources& additional, bool enoughBlocks, const String& postValue) {
    // The missing amounts are computed from the exact price, and only the displayed amounts are
    // rounded up. `Missing` also tells `Set` that this is a price, which hides the skill points.
    Set(user, price ? price->Clone()->Ceiling() : nullptr,
        {.PostValue = postValue, .Missing = MiniBankHelper::GetMissingResources(user, price)}, additional,
        enoughBlocks);
}

void ResourcesContext::SetHideEmpty(bool hideEmpty) {
    _isHideEmpty = hideEmpty;
    for (const auto& row : Rows()) row->SetHideEmpty(hideEmpty);
}

void HeaderResourcesContext::Subscribe(const UserReadGuard& user) { Subscriber.EnableOnNormalized(user); }

/// Shows all resources that the player owns, the production per hour, and how full the stores are. Hides resources that
/// only belong to features which the player doesn't have.
void HeaderResourcesContext::Refresh(const UserReadGuard& user) {
    const auto& account = user.Resources();
    const auto countPacks = [&](BlackMarketPackType type) {
        return user.BlackMarket().GetPackItemsCount(static_cast<int32_t>(type));
    };
    const auto& game = *user.RawGameData();
    // This is the player's stock and not a price, so `Missing` stays null. That keeps the skill
    // points visible and marks no resource as lacking.
    Resources->Set(user, account.Raw(), {.SkillPoints = user.Skills().Points()},
                   {.ConstructionBlocks = user.Invitation().ConstructionBlocks(),
                    .UpgradeBuilding = countPacks(BlackMarketPackType::UpgradeBuilding),
                    .UpgradeTechnology1 = countPacks(BlackMarketPackType::UpgradeTechnology1),
                    .UpgradeTechnology2 = countPacks(BlackMarketPackType::UpgradeTechnology2)});
    ScrewsCount.Set(user.ExternalBuildings().GetScrews());
    LevelUpPointsCount.Set(user.TroopsLevels().LevelUpPoints());
    // If there is no production data, the texts and the flag from the last refresh stay as they
    // are.
    if (const auto& production = account.ResourcesPerHour) {
        UraniumProduction.Set(ProductionOf(production->Uranium));
        TitaniteProduction.Set(ProductionOf(production->Titanite));
        MoneyProduction.Set(ProductionOf(production->Money));
        // Rounds in the same way as `ProductionOf`, so that the flag agrees with the displayed
        // number. For example, -0.4 rounds to zero and isn't falling, but -0.6 rounds to -1 and
        // is.
        IsMoneyFalling.Set(std::nearbyint(production->Money) < 0);
    }
    if (const auto& limit = account.ResourcesLimit) {
        const auto& owned = *account.Raw();
        // A store that holds 50 of 200 gives 0.25. A limit of 0 gives 0, which avoids a division
        // by zero.
        const auto getPart = [](double amount, double total) { return total > 0 ? amount / total : 0; };
        // `Steel`, `Gold` and `Meat` are other names for titanite, uranium and money.
        SteelFilled.Set(getPart(owned.Titanite, limit->Titanite));
        GoldFilled.Set(getPart(owned.Uranium, limit->Uranium));
        MeatFilled.Set(getPart(owned.Money, limit->Money));
        FuturePlasmaFilled.Set(getPart(owned.FuturePlasma, limit->FuturePlasma));
    }
    const auto features = Features();
    BattleExpEnabled.Set(features->TroopsLevels->Enabled);
    TopazesEnabled.Set(features->Generals->Enabled);
    // The city data can be null, and then the row for plasma counts as disabled.
    FuturePlasmaEnabled.Set(game.FutureCityData && game.FutureCityData->FutureCityAvailable);
}

String HeaderResourcesContext::ProductionOf(double perHour) const {
    // The number is rounded to a whole one, so 12.6 per hour is shown as 13. The choice of the
    // localized text below uses the value before rounding.
    const auto text = FormatHelper::FormatNumber(std::nearbyint(perHour));
    if (!UseProductionLocalization) return text;
    return Localized(perHour > 0 ? "controls-resourcesHeader-positiveProductionValue"
                                 : "controls-resourcesHeader-negativeProductionValue",
                     text);
}

void HeaderResourcesContext::OnBank() { AppViewModel::Forms()->Open(FormType::BankForm); }

/// Opens the shop for topazes. If the player can't buy topazes yet, opens the first page of the shop instead.
void HeaderResourcesContext::OnTopazesBank() {
    // Topazes are sold only after the player has completed a quest of the tutorial: to build the headquarters for
    // generals. This is the id of the quest.
    constexpr int32_t GeneralsWizard = 350'000;
    const auto generals = AppModel::ReadUser().RawGameData()->GeneralsData;
    // Both the data about generals and its list of completed quests can be null. Either case
    // counts as not completed and leads to the first page.
    const auto completed = generals ? generals->CompletedWizardPrototypes : nullptr;
    if (completed && completed.Contains(GeneralsWizard))
        FormManagerExtensions::OpenBank(FormNavigation::OpenTab(BankTabType::Topazes));
    else
        OnBank();
}

}
