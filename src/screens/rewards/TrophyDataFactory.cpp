/*
 * Turns rewards from many sources into lists of icon data that screens can show. The getters wrap
 * their source, such as a message, an achievement or a set of effects, in a `CombinedUserPrize`
 * and pass it to a short-lived `TrophyMaker`. This object goes through the reward part by part and
 * appends icons to one list. A common step sets the type, picture and position of an icon, and the
 * calling function then fills in the texts. The list is sorted once, at the end. The selectable
 * rewards are built on top of this: finished icons are wrapped in groups, from which the player
 * selects by reward id.
 */
#include "screens/rewards/TrophyDataFactory.h"

#include <limits>
#include <tuple>

#include "base/Number.h"
#include "core/Guarded.h"
#include "core/LogManager.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceTacticsWrapper.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/LocationCityData.h"
#include "model/army/BattleResult.h"
#include "model/army/Troops.h"
#include "model/army/TroopsGroupId.h"
#include "model/army/TroopsPowerParams.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/TroopsTypeIdExtensions.h"
#include "model/army/TroopsTypeInfo.h"
#include "model/army/TroopsTypeInfoHelper.h"
#include "model/army/TroopsWrapper.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/config/InventoryItemTypeInfo.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/StaticData.h"
#include "model/config/StaticInventoryData.h"
#include "model/economy/DefenseCenterWrapper.h"
#include "model/heroes/DragonResources.h"
#include "model/heroes/EffectInfo.h"
#include "model/heroes/EffectItem.h"
#include "model/heroes/GeneralReports.h"
#include "model/market/BlackMarketItem.h"
#include "model/market/BlackMarketItemData.h"
#include "model/market/UnitedPrize.h"
#include "model/market/UserPrizeOrder.h"
#include "model/messages/Message.h"
#include "model/player/Resources.h"
#include "model/player/UserPrize.h"
#include "model/player/UserReadGuard.h"
#include "model/quests/GlobalEventsWrapper.h"
#include "model/quests/InventoryItemTier.h"
#include "model/quests/Quest.h"
#include "model/quests/QuestBonuses.h"
#include "model/quests/QuestState.h"
#include "model/quests/QuestWrapper.h"
#include "model/quests/SelectableBonusSlot.h"
#include "model/quests/TournamentStatistics.h"
#include "model/sector/SectorSkinType.h"
#include "model/sector/SectorWrapper.h"
#include "model/sector/TemporarySkin.h"
#include "model/settings/FeatureSettings.h"
#include "model/settings/HeroSettings.h"
#include "screens/market/TemporarySectorSkinHelper.h"
#include "screens/rewards/CombinedUserPrize.h"
#include "screens/rewards/DropRateDetailsProvider.h"
#include "screens/rewards/ItemPower.h"
#include "screens/rewards/TrophyKinds.h"
#include "services/text/FormatHelper.h"
#include "services/text/Localized.h"
#include "services/text/LocalizedText.h"

namespace vantrel {

// `constinit` makes sure that the logger is initialised at compile time, so it can be used at any
// moment of the program's start.
static constinit Logger Log("TrophyDataFactory");
namespace {

using Type = TrophyTypes;
using Trophies = TrophyDataFactory::Trophies;

// Looks up a value in a dictionary that may be null. A null dictionary and a missing key give the
// same result, so callers needn't tell them apart.
template <class V>
std::optional<V> Find(const Dictionary<int32_t, V>& values, int32_t key) {
    const auto* value = values ? values.Find(key) : nullptr;
    // Copies the value, so the result stays valid when the dictionary changes.
    return value ? std::optional(*value) : std::nullopt;
}

String TimeText(TimeSpan time) {
    return FormatHelper::TimeLeft(time, DateFormatModes::Short, {.IgnoreWeeks = true});
}

// Expects whole percents, not a fraction: a bonus of a quarter is passed as 25, not as 0.25. Only
// values above 0 get a plus sign, so 0 is shown without one.
String PercentText(double percent) {
    return (percent > 0 ? "+" : "") + FormatHelper::Percent(percent);
}

/// Returns the strength of an effect as text. Returns "" if the effect has no strength.
String EffectText(const EffectInfo& effect) {
    using enum EffectTypeId;
    // This effect is described by a limit on activations instead of a power. It must be handled
    // before the check of `Power`, which would otherwise return "" for an effect that has only the
    // limit.
    if (effect.TypeId == PriotirisedRobberyResource)
        return effect.ActivationInRowLimit ? ToString(*effect.ActivationInRowLimit) : String("");
    // Tests whether a power is set, not whether it is 0. An effect with a power of 0 still gets a
    // text below.
    if (!effect.Power) return "";
    const double power = *effect.Power;
    // An effect that isn't listed here gets no strength text, so a new effect type must be added
    // to the group with the right format.
    switch (effect.TypeId) {
    case SectorDefensePowerBonus:
    case UserFakeArmy:
    case DragonPoints:
    case InventoryItemInstantPowdering: return FormatHelper::Amount(power);
    case AdditionalRobberies: return Format("+{0}", FormatHelper::Amount(power));
    // For these effects, a positive power means a reduction, so the sign is turned: a power of 20
    // is shown as -20 percent.
    case DragonHitRefreshTime:
    case MoneyConsumptionReduce: return PercentText(-power);
    // Here the power is a factor, not a percentage: 1.25 becomes 25, and 0.8 becomes -20. Rounding
    // removes the floating-point error, because (1.1 - 1) * 100 is slightly more than 10.
    case RobberedResourcesBonus: return PercentText(std::nearbyint((power - 1) * 100));
    case UserAttackPowerBonus:
    case UserDefensePowerBonus:
    case UserBonusBattleExperience:
    case UserAttackAndDefensePowerBonus:
    case ResearchAcceleration:
    case ConstructionAcceleration:
    case InfantryTrainingBoost:
    case ArmoredTrainingBoost:
    case ArtilleryTrainingBoost:
    case AirTrainingBoost:
    case DragonSectorDefenceBonus:
    case BiochipConversionSpeed:
    case MoneyProduction:
    case TitaniteProduction:
    case UraniumProduction:
    case DragonAbilitiesResearchAcceleration:
    case TroopsSpeedBoost:
    case DragonOffencePowerBoost:
    case DragonDefensePowerBoost:
    case AllResourcesProductionAcceleration:
    case AllTroopsTrainingSpeed:
    case CaravanSpeedBonus:
    case ItemsPowderingAcceleration:
    case ItemsDustBonus:
    case ExperienceBonus:
    case ExternalSlotsUnitSpeed:
    case ExternalSlotsRobberyResult:
    case UraniumMiningBoost:
    case TitaniteMiningBoost:
    case MoneyMiningBoost:
    case FuturePlasmaMiningBoost:
    case DynamicMinesBonusMining:
    case CooperativeAttackOffenceBonus:
    case TroopsTierBattleExperienceInfantry:
    case TroopsTierBattleExperienceArmoured:
    case TroopsTierBattleExperienceArtillery:
    case TroopsTierBattleExperienceAerospace:
    case GeneralXPBoost: return PercentText(power);
    default: return "";
    }
}

/// Returns the text for troops in an offer. It contains their group and the total power of all `count` units. For
/// defensive troops, the power is their defence. For other troops, it is their attack. Only the troops of the future
/// city show both.
String DescribeTroops(const UserReadGuard& user, const SceneObjectType& type, int64_t count) {
    // The type must be a troop type, because `TroopsInfo` is read without a check.
    const auto& info = *type.TroopsInfo;
    const bool isRecon = info.KindId == TroopsKindId::Recon;
    const bool isDefensive = info.KindId == TroopsKindId::Defensive;
    // These are the values for one unit, and they already include the greatest support bonus. So
    // this bonus is multiplied by the number of units too.
    const auto [attack, defence] = TrophyDataFactory::GetPower(user, type);
    // Multiplies first and rounds afterwards, so that fractions of single units add up: 3 units
    // with a power of 12.5 give 37.5, which is shown as 38. Rounding each unit first would give
    // 36.
    const auto getPowerText = [&](double powerOfOne, bool isMainPower) {
        const auto text = FormatHelper::Amount(RoundHalfToEven(powerOfOne * static_cast<double>(count)));
        // Strategists are units that strengthen other troops. Their power includes the greatest possible bonus for
        // these troops (`SupportParameters`), so the text says "up to".
        return info.SupportParameters && isMainPower
                   ? Format("{0} {1}", Localized("forms-blackMarket-troops-legendary-max"), text)
                   : text;
    };
    // The second argument marks the main power. For troops of the future city, which show both
    // lines, only one of the two can therefore get the "up to" text.
    const auto attackText =
        Localized(isRecon ? "promotionOffer-primaryItem-troopRecon" : "promotionOffer-primaryItem-troopAttack",
                  getPowerText(attack, !isDefensive));
    const auto defenceText =
        Localized("promotionOffer-primaryItem-troopDefence", getPowerText(defence, isDefensive));
    const auto group = info.IsStrategy() ? Localized("promotionOffer-primaryItem-legendaryUnit")
                                         : TroopsTypeInfoHelper::GetUnitGroupString(info.KindId, info.GroupId);
    // Returns before the hint about scouts below, which is added only to the two-line text.
    if (info.IsFutureTroop()) return Format("{0}\n{1}\n{2}", group, attackText, defenceText);
    const auto description = Format("{0}\n{1}", group, isDefensive ? defenceText : attackText);
    const bool canKillScouts = TroopsTypeId{type.Id} == TroopsTypeId::IncubatorUnit3;
    return canKillScouts ? Format("{0}\n{1}", description,
                                  Localized("promotionOffer-primaryItem-reconKillerUnitDescription"))
                         : description;
}

/// Creates the icons for one reward.
class TrophyMaker {
public:
    // Keeps references to all three arguments, so they must outlive this object. The factory
    // creates the object and calls `Make` in a single expression, so temporary arguments live long
    // enough.
    TrophyMaker(const UserReadGuard& user, const CombinedUserPrize& prize, const TrophyConfiguration& configuration)
        : _user(user), _prize(prize), _configuration(configuration) {}

    // Call this only once per object, because the icons are collected in a member, and a second
    // call would add all of them again. `Prize` is null for rewards that come only from other
    // sources, for example from effects.
    Trophies Make() {
        if (_prize.Prize) AddPrize(*_prize.Prize);
        AddAmount(Type::Antigen, _prize.Antigen);
        // Rounds before the check for 0 in `AddAmount`. An energy of 0.6 becomes 0 and gets no
        // icon, instead of an icon that shows 0.
        AddAmount(Type::GeneralEnergy, RoundTowardZero(_prize.GeneralEnergy));
        // The usual description has no place for a number, so it is replaced by one that contains
        // the number of robberies. `AddAmount` returns null if there are none.
        if (const auto trophy = AddAmount(Type::Robberies, _prize.Robberies))
            trophy->Description = Localized("trophyItems-description-moreRobberies", _prize.Robberies);
        if (_prize.BattleResult) AddBattle(*_prize.BattleResult);
        for (const auto& item : OrNone(_prize.MessageInventoryItems)) {
            // If the type is known, the player sees the item itself. If only the tier is known, a
            // closed chest stands for it. An entry with neither gets no icon. The level 0 means
            // that no "+" text is shown.
            if (item->TypeId)
                AddInventoryItem(StaticData::Current()->InventoryData->GetInventoryItem(item->TypeId), item->Rareness,
                                 0);
            else if (item->Tier)
                AddInventoryChest(*item->Tier, item->Rareness);
        }
        ForEach(_prize.TempSkinEffects, [&](const auto& effect) { AddSkinBonus(*effect); });
        // Small orders come first. An order of 0 that was passed through `FirstOf` has become the
        // greatest integer and is therefore last, but an order of 0 that was set directly on the
        // icon is first. For example, the orders 7, 0 and 3 end up as 0, 3, 7. Among equal orders,
        // the kind of the icon decides.
        return _trophies.OrderBy([](const auto& trophy) {
            return std::tuple(trophy->PromoOrder, TrophyKind::Of(trophy->TrophyType).OrderAmongEqualWeights());
        });
    }

private:
    // Replaces a null list by an empty one, so that loops need no check. It returns the list by
    // value, so a loop directly over the result keeps it alive.
    template <class T>
    static List<T> OrNone(const List<T>& list) {
        return list ? list : List<T>::New();
    }

    // Without a filter, nothing is excluded. Only items from the black market pass themselves and
    // their number. For other types, the filter gets a null item and the count 0, so it must be
    // able to handle both.
    bool Excludes(Type type, const Ref<const BlackMarketItem>& item = nullptr, int32_t count = 0) const {
        return _configuration.Excludes && _configuration.Excludes(type, item, count);
    }

    // The following functions find the position of an icon. Position 0 is the last one. `Offered` returns the position
    // in an offer, and `Weighed` the position in a quest. `FirstOf` chooses the first of these that is set, or else
    // `usual`.

    template <class T>
    std::optional<T> Offered(std::optional<T> UserPrizeOrder::* order) const {
        // The pointer to a member chooses which order to read, so one function serves all the
        // simple orders. `Prize` must not be null here. Functions that also run for rewards
        // without a prize check this first.
        return _prize.Prize->Order ? (*_prize.Prize->Order).*order : std::nullopt;
    }
    std::optional<int32_t> Offered(Dictionary<int32_t, int32_t> UserPrizeOrder::* orders, int32_t id) const {
        // Does the same for orders that are stored per id, such as one for each troop type.
        return _prize.Prize->Order ? Find((*_prize.Prize->Order).*orders, id) : std::nullopt;
    }
    std::optional<int32_t> Weighed(Dictionary<int32_t, int64_t> QuestBonusesWeights::* weights, int32_t id) const {
        const auto weight = _prize.Prize->Weights ? Find((*_prize.Prize->Weights).*weights, id) : std::nullopt;
        // Weights have 64 bits, but orders have only 32. A weight must fit into `int32_t` to keep
        // its meaning.
        return weight ? std::optional(static_cast<int32_t>(*weight)) : std::nullopt;
    }
    // Negative values count as not set. With an offered order of -1, a weight of 5 and a usual
    // order of 40, the result is 5. An offered order of 0 does count as set, so it wins against
    // the weight 5 and then becomes the last position.
    static int32_t FirstOf(std::optional<int32_t> offered, std::optional<int32_t> weight, int32_t usual) {
        int32_t order = usual;
        if (offered.value_or(-1) >= 0)
            order = *offered;
        else if (weight.value_or(-1) >= 0)
            order = *weight;
        // Converts 0 into the greatest integer, because the icons are sorted in ascending order
        // and 0 would otherwise come first. A negative `usual` is treated in the same way.
        return order > 0 ? order : std::numeric_limits<int32_t>::max();
    }

    // Rounds down, so that the icon doesn't promise more than the reward contains: 1234.9 is shown
    // as 1234.
    String Number(double value) const {
        return _configuration.ValueFormatRequired ? FormatHelper::FormatNumber(RoundDown(value))
                                                  : FormatHelper::Amount(RoundDown(value));
    }
    String WithFormat(const String& text) const {
        // This has priority over the format and returns a plain "0", whatever the text was.
        if (_configuration.ForceSetCountToZero) return "0";
        return String::IsNullOrEmpty(_configuration.FormatForCount) ? text
                                                                    : Format(_configuration.FormatForCount, text);
    }
    // The number must be greater than the threshold, not equal to it. With a threshold of 1, a
    // single item shows no number, but two items show "2". Troops and plain amounts don't use this
    // function, so they show their number even if it is 1.
    String CountText(int64_t count) const {
        return count > _configuration.CountVisibilityThreshold
                   ? WithFormat(FormatHelper::Amount(static_cast<double>(count)))
                   : String("");
    }
    // In the rating mode, durations are hidden. Amounts and percentages stay visible.
    String TimeTextUnlessRating(TimeSpan time) const {
        return _configuration.Mode == TrophyMode::Rating ? String("") : TimeText(time);
    }

    // Every icon of this class is created here. It gets only its type, id, position and picture,
    // and the caller adds the texts. Never returns null, unlike `AddAmount`.
    Ref<TrophyItemData> Add(Type type, int32_t id, int32_t order) {
        const auto trophy = New<TrophyItemData>();
        trophy->TrophyType = type;
        trophy->TypeId = id;
        trophy->PromoOrder = order;
        trophy->IsInteractive = !_configuration.SwallowClick;
        const bool isResource = type == Type::Resources || type == Type::ResourcePack;
        // These types build the name of their picture from the id. For all other types, the table
        // of trophy kinds knows the picture. Some callers replace the picture afterwards, for
        // example `AddItem` and `AddSkinBonus`.
        if (isResource)
            trophy->Picture = ToString(ResourceTypeId{id});
        else if (type == Type::Troops)
            trophy->Picture = ToString(id);
        else if (type == Type::SectorSkin)
            trophy->Picture = Format("Look{0}", TemporarySectorSkinHelper::GetLook(id));
        else
            trophy->Picture = String(TrophyKind::Of(type).PictureOf(id));
        // The list holds a reference to the icon, so what the caller sets later also reaches the
        // list.
        _trophies.Add(trophy);
        return trophy;
    }

    /// Adds an icon that shows an amount. Adds nothing and returns null if the amount is 0.
    Ref<TrophyItemData> AddAmount(Type type, double amount, int32_t id = 0, std::optional<int32_t> offered = {}) {
        if (amount == 0 || Excludes(type)) return nullptr;
        const auto& kind = TrophyKind::Of(type);
        // Only an offer can change the usual position of an amount. The weights of a quest apply
        // only to troops and items.
        const auto trophy = Add(type, id, FirstOf(offered, {}, kind.WeightOf(id)));
        // Must be set before the name, because the name depends on the number.
        trophy->Count = ToInt32(amount);
        trophy->IsPositiveValue = amount > 0;
        trophy->Name = Localized(kind.NameKey(id), trophy->Count);  // such as "Skill point" or "Skill points"
        trophy->BottomValue = WithFormat(Number(amount));
        trophy->Description = Localized(kind.DescriptionKey(id));
        return trophy;
    }

    // Requires that `prize` is the object in `_prize.Prize`, because `Offered` and `Weighed` read
    // the orders from there and not from the argument.
    void AddPrize(const UserPrize& prize) {
        const auto wisdom = Features()->WisdomSkills;
        AddAmount(Type::Experience, static_cast<double>(prize.Experience));
        // Wisdom points get an icon of their own only if they are earned separately from
        // experience. `AddEffect` hides the bonus effect for wisdom points under the same setting.
        if (wisdom->Enabled && !wisdom->ExperienceInfluenceEnabled)
            AddAmount(Type::WisdomPoints, static_cast<double>(prize.WisdomPoints));
        AddAmount(Type::SkillPoints, prize.SkillPoints, 0, Offered(&UserPrizeOrder::SkillPointsOrder));
        AddAmount(Type::VipPoints, prize.VipPoints, 0, Offered(&UserPrizeOrder::VipPointsOrder));
        AddAmount(Type::Worker, prize.ConstructionWorkers, 0, Offered(&UserPrizeOrder::ConstructionWorkersOrder));
        AddAmount(Type::ConstructionBlocks, prize.ConstructionBlocks);
        AddAmount(Type::LevelUpPoints, prize.LevelUpPoints);
        AddAmount(Type::DragonPoints, prize.DragonPoints.value_or(0));
        AddAmount(Type::Dust, prize.Dust.value_or(0));
        AddAmount(Type::ExternalBuildingScrews, prize.ExternalBuildingScrews.value_or(0));
        // The tactics bonuses are optional. The reference is only tested here, so the three icons
        // below need no further check of it.
        if (const auto& tactics = prize.AllianceTacticsBonuses) {
            AddAmount(Type::AllianceBuffItem, tactics->BuffsCount);
            AddAmount(Type::AllianceDebuffItem, tactics->DebuffsCount);
            // `MaxDebuffsNumber` protects the alliance from the debuffs of its enemies. The icon only shows that the
            // reward contains this protection, so hide the amount 1.
            if (tactics->MaxDebuffsNumber)
                if (const auto trophy = AddAmount(Type::AllianceDebuffProtectionItem, 1)) trophy->BottomValue = "";
        }
        if (const auto& resources = prize.AllianceResources; resources && !_configuration.ExcludeAllianceReward) {
            // Both resources of an alliance share one type. The ids 0 and 1 select the name, the
            // picture and the description.
            AddAmount(Type::AllianceResources, resources->Cash, 0);
            AddAmount(Type::AllianceResources, resources->TechPoints, 1);
        }
        if (const auto& gems = prize.DragonResources) {
            // Show the three types of gems next to each other, by giving them the same order.
            std::optional<int32_t> order;
            // Only gems that are really in the reward count, and the last order found wins. For
            // example, if the reward contains opal with the order 4 and jade with the order 6, but
            // no ruby, all the gems get 6. The order of a missing ruby is ignored.
            for (const auto& [amount, ofGem] : {std::pair(gems->Opal, &UserPrizeOrder::DragonResourcesOpalOrder),
                                                std::pair(gems->Jade, &UserPrizeOrder::DragonResourcesJadeOrder),
                                                std::pair(gems->Ruby, &UserPrizeOrder::DragonResourcesRubyOrder)})
                if (const auto offered = amount > 0 ? Offered(ofGem) : std::nullopt) order = offered;
            // The ids 0, 1 and 2 select the texts and the picture of the gem, so they must not be
            // swapped. An amount that rounds to 0, such as 0.5, gets no icon. If no order was
            // found, each gem uses the usual weight of its id.
            AddAmount(Type::DragonResources, RoundHalfToEven(gems->Jade), 0, order);
            AddAmount(Type::DragonResources, RoundHalfToEven(gems->Ruby), 1, order);
            AddAmount(Type::DragonResources, RoundHalfToEven(gems->Opal), 2, order);
        }
        if (prize.Resources) AddResources(*prize.Resources);
        if (prize.Troops) AddTroops(*prize.Troops);
        // The keys are item ids and the values are numbers of items. Each item is added
        // separately, so that an item that fails doesn't hide the rest of the reward.
        ForEach(prize.BlackMarketItems, [&](const auto& items) { AddItems(items.Key, items.Value); });
        for (const auto& item : OrNone(prize.InventoryItems)) {
            // A sealed item shows only its tier and rareness, in the form of a chest. An open item
            // is looked up in the static data, and if it isn't found, it gets no icon.
            if (item->IsSealed)
                AddInventoryChest(static_cast<int32_t>(item->Tier), item->Rareness);
            else
                AddInventoryItem(
                    StaticData::Current()->InventoryData->GetInventoryItem(item->Group, item->Rareness, item->Tier),
                    item->Rareness, item->Level);
        }
        AddSkins(prize);
        for (const auto& effect : OrNone(prize.EffectInfos)) AddEffect(*effect);
    }

    /// For large amounts of a resource, changes the picture to one that shows a heap.
    static void ShowHeap(TrophyItemData& trophy, double amount) {
        constexpr double MuchFrom = 3000;
        // The limit itself still shows the normal picture: 3000 has no heap, but 3001 has one. The
        // suffix is appended, so the picture must already be set.
        if (amount > MuchFrom) trophy.Picture += "Heap";
    }

    void AddResources(const Resources& resources) {
        // This order applies to gold, topazes and future plasma together, so an offer can't place
        // them separately.
        const auto gold = Offered(&UserPrizeOrder::ResourcesGoldOrder);
        const auto add = [&](ResourceTypeId type, std::optional<int32_t> offered = {}) {
            // Negative amounts become 0 and therefore get no icon. So this function shows only
            // gains, although `AddAmount` can also show losses.
            const auto trophy = AddAmount(Type::Resources, std::max(0.0, resources.FromType(type)),
                                          static_cast<int32_t>(type), offered);
            if (trophy) ShowHeap(*trophy, resources.FromType(type));
            // `FirstOf` has just turned an offered 0 into the last position, so this sets it back
            // to 0, which is the first. An order that isn't set isn't equal to 0, so those icons
            // keep their position.
            if (trophy && offered == 0) trophy->PromoOrder = 0;  // in this offer, these come first
        };
        add(ResourceTypeId::Money);
        add(ResourceTypeId::Uranium);
        add(ResourceTypeId::Titanite);
        add(ResourceTypeId::ConstructionItems);
        add(ResourceTypeId::Biochips);
        if (!_configuration.ExcludeBonusCrystals) add(ResourceTypeId::GoldMoney, gold);
        add(ResourceTypeId::BlackCrystals, Offered(&UserPrizeOrder::ResourcesBlackCrystalsOrder));
        if (!_configuration.ExcludeBonusTopazes) add(ResourceTypeId::Topazes, gold);
        add(ResourceTypeId::FuturePlasma, gold);
    }

    void AddTroops(const Troops& troops) {
        // The filter is asked once for all the troops, so it can't exclude single troop types.
        if (Excludes(Type::Troops)) return;
        for (const auto& [id, count] : troops.CountByType) {
            const auto type = StaticData::GetObjectType(id);
            if (!type) continue;  // unknown type, because the server's data is newer than the client's
            // An offer comes before the weights of a quest, and these come before the usual
            // weight. The order is looked up for each troop type.
            const auto order = FirstOf(Offered(&UserPrizeOrder::TroopsOrder, id),
                                       Weighed(&QuestBonusesWeights::Troops, id), TrophyKind::Of(Type::Troops).Weight);
            const auto trophy = Add(Type::Troops, id, order);
            // The count is needed as a number here, while the text below is made from the full
            // 64-bit value.
            trophy->Count = ToInt32(static_cast<double>(count));
            trophy->Name = LocalizedText::TextOf(type->Name);
            trophy->BottomValue = WithFormat(FormatHelper::Amount(static_cast<double>(count)));
            if (TroopsTypeIdExtensions::IsHiddenMissileUnit(id))
                trophy->ExtraValue = Localized("trophyItems-hiddenMissile");
            // Only the primary mode has room for the detailed text. In the other modes, the
            // description stays empty.
            if (_configuration.Mode == TrophyMode::Primary) trophy->Description = DescribeTroops(_user, *type, count);
        }
    }

    // Takes two ids, because an offer or a quest knows the item by its own id, while the usual
    // weight may depend on something else, such as the resource that the item contains.
    int32_t ItemOrder(const TrophyKind& kind, int32_t itemId, int32_t id) const {
        return FirstOf(Offered(&UserPrizeOrder::BlackMarketItemsOrder, itemId),
                       Weighed(&QuestBonusesWeights::BlackMarketItems, itemId), kind.WeightOf(id));
    }

    /// Calls `add` for each part of a reward. An error in one part doesn't stop the others.
    template <class Parts, class Work>
    static void ForEach(const Parts& parts, Work&& add) {
        // Unlike `OrNone`, this also accepts dictionaries. If `parts` is null, nothing is called.
        for (const auto& each : parts ? parts : Parts::New())
            Guarded(Log, "A part of a reward has no icon", [&] { add(each); });
    }

    void AddItems(int32_t itemId, int32_t count) {
        const auto item = StaticData::Current()->BlackMarketData->GetType(itemId);
        // The kind is null if the item is unknown, or if its type has no kind. Such an item gets
        // no icon, and `GetIcon` then shows a plain picture instead.
        const auto* kind = item ? TrophyKind::Of(*item) : nullptr;
        if (!kind || Excludes(kind->Type, item, count)) return;
        // Packs and skins have their own functions, because a pack can need several icons or none,
        // and the texts of a skin come from the skin. Both use the item's id for the position.
        if (item->FortificationPackData)
            AddFortifications(*item, ItemOrder(*kind, itemId, itemId));
        else if (item->TemporarySkinData)
            AddSkin(item->TemporarySkinData, count, ItemOrder(*kind, itemId, itemId));
        else
            AddItem(*kind, *item, count);
        // Items of the type `FakeArmy` make an army look larger or smaller to enemies. If the power is 100, the player
        // can choose one of the two. So show both icons.
        if (kind->Type == Type::FakeArmy && item->EffectData->Power.value_or(100) == 100 &&
            !Excludes(Type::ShrinkArmy, item, count))
            AddItem(TrophyKind::Of(Type::ShrinkArmy), *item, count);
    }

    void AddItem(const TrophyKind& kind, const BlackMarketItem& item, int32_t count) {
        // Reads the item's strength once. Depending on the item, it is an amount, a percentage or
        // a duration, and the texts below choose between them.
        const ItemPower power(item);
        const auto& resources = item.ResourcesData;
        // This id decides on the picture and the usual weight. For items with resources it becomes
        // the type of the resource, and for production boosts it becomes a special id. The item's
        // own id is still used to find the position in an offer or a quest.
        int32_t id = item.Id;
        if (resources)
            id = static_cast<int32_t>(resources->Resources->GetResourceTypeId());
        else if (item.ResourcesBoostData)
            id = ProductionOf(*item.ResourcesBoostData);
        const auto trophy = Add(kind.Type, id, ItemOrder(kind, item.Id, id));
        const auto strength = power.Percent ? PercentText(*power.Percent) : String("");
        // Resource items keep the picture that `Add` has chosen and at most get a heap. For all
        // other items, the picture depends on the same id as the text, so it is replaced here.
        if (resources)
            ShowHeap(*trophy, power.Amount);
        else
            trophy->Picture = kind.PictureOf(TextIdOf(item, id));
        trophy->Count = count;
        trophy->Name = LocalizedText::TextOf(item.Name);
        trophy->BottomValue = CountText(count);
        // The top text has room for one value only, and an amount is more important than a
        // duration. So an item that has both shows its duration only if its description mentions
        // it.
        if (power.Amount <= 0)
            trophy->TopValue = TimeTextUnlessRating(power.Time);
        else if (_configuration.ValueFormatRequired)
            trophy->TopValue = FormatHelper::FormatNumber(power.Amount);
        else
            trophy->TopValue = Number(power.Amount);
        trophy->ExtraValue = strength;
        // A gacha chest with a text of its own uses this text. Otherwise, the first placeholder
        // gets the percentage, or the item's name if it has no percentage, and the second one gets
        // the duration.
        trophy->Description = item.GachaChestData && item.Description
                                  ? LocalizedText::TextOf(item.Description)
                                  : Localized(kind.DescriptionKey(TextIdOf(item, id)),
                                              power.Percent ? strength : trophy->Name, TimeText(power.Time));
        trophy->AdditionalInformation = DropRateDetailsProvider::GetDropRateDetails(item);
        // If an item has both a key and an inventory item, the rareness of the inventory item
        // wins, because it is set last.
        if (item.InventoryKeyData) trophy->Rareness = static_cast<int32_t>(item.InventoryKeyData->Rareness);
        if (item.InventoryItemData) trophy->Rareness = static_cast<int32_t>(item.InventoryItemData->Rareness);
    }
    /// Returns the id by which `TrophyKinds.cpp` finds the text and the weight for an item that increases production.
    /// The id depends on the resource. For plasma and for all resources at once, there is a second id for effects that
    /// last three days or longer.
    static int32_t ProductionOf(const ResourceBoostData& boost) {
        const auto& resources = *boost.Resources;
        const bool isLong = TimeSpan::FromSeconds(boost.DurationSeconds).Days() > 2;
        const bool isForAll = resources.Money > 0 && resources.Uranium > 0 && resources.Titanite > 0;
        // This case must come first, because a boost for all three resources would also match the
        // check for money. A boost for all three that lasts 7 days returns 4, and one that lasts a
        // day returns 3. A boost for money and uranium alone returns 2.
        if (isForAll) return isLong ? 4 : 3;
        if (resources.Money > 0) return 2;
        if (resources.Uranium > 0) return 0;
        if (resources.Titanite > 0) return 1;
        // Anything that increases none of the three resources ends up here. The amount of plasma
        // itself isn't checked.
        return isLong ? 9 : 8;  // plasma
    }
    /// Returns the id that selects the item's text in `TrophyKinds.cpp`. Some items don't use their own id. For
    /// example, the text for a scroll depends on the rarity of its general.
    static int32_t TextIdOf(const BlackMarketItem& item, int32_t id) {
        // The first match wins, so the order matters for an item that has several of these parts.
        if (item.UpdateSectorData) return static_cast<int32_t>(item.UpdateSectorData->Type);
        if (item.ResetDaily) return static_cast<int32_t>(item.ResetDaily->DailyQuestKind);
        if (item.SectorTeleportData) return item.SectorTeleportData->Random;
        if (item.GeneralScrollData) return static_cast<int32_t>(item.GeneralScrollData->MaxRarity);
        if (item.GeneralSkillImprovementData) return static_cast<int32_t>(item.GeneralSkillImprovementData->MaxRarity);
        return item.PackData ? static_cast<int32_t>(item.PackData->Type) : id;
    }

    /// Adds icons for the gates and towers that the item builds. Leaves out those that the player already has.
    void AddFortifications(const BlackMarketItem& item, int32_t order) {
        // `BuildingsToBuild` uses its own small numbers for the kinds of buildings, which are
        // translated into building types here. Each kind other than the gate counts as a tower.
        constexpr int32_t GateKind = 1, Gate = 202, Tower = 122;
        const auto& pack = *item.FortificationPackData;
        for (const auto& [kind, number] : pack.BuildingsToBuild) {
            const auto type = kind == GateKind ? Gate : Tower;
            // For example, if the pack contains 4 towers and the player already has 1 of this
            // level, the icon shows 3. If the player has all of them, there is no icon.
            const auto missing = number - _user.Sector().GetBuildingsCount(type, pack.NewLevel);
            if (missing < 1) continue;
            const auto trophy = Add(Type::Fortification, type, order);
            // Must be the missing number and not the number in the pack, so that it agrees with
            // the text at the bottom.
            trophy->Count = missing;
            trophy->Level = pack.NewLevel;
            trophy->Name = LocalizedText::TextOf(StaticData::GetObjectType(type)->Name);
            trophy->TopValue = Localized("forms-common-level", pack.NewLevel);
            trophy->BottomValue = WithFormat(ToString(missing));
        }
    }

    // The tier serves as the id of the icon, so it selects the picture and the texts, while the
    // rareness is stored separately.
    void AddInventoryChest(int32_t tier, InventoryItemRareness rareness) {
        if (Excludes(Type::InventoryChest)) return;
        const auto& kind = TrophyKind::Of(Type::InventoryChest);
        const auto trophy = Add(Type::InventoryChest, tier, kind.Weight);
        trophy->Count = 1;
        trophy->Rareness = static_cast<int32_t>(rareness);
        trophy->Name = Localized(kind.NameKey(tier));
        // There is always one chest, so its number is visible only if the threshold is below 1.
        trophy->BottomValue = CountText(1);
        trophy->Description = Localized(kind.DescriptionKey(tier), trophy->Name);
        trophy->AdditionalInformation = DropRateDetailsProvider::GetDetailsForInventoryChest(rareness);
    }

    void AddInventoryItem(const Ref<const SceneObjectType>& type, InventoryItemRareness rareness, int32_t level) {
        // The type is null if the static data doesn't contain the item.
        if (!type || Excludes(Type::InventoryItem)) return;
        const auto& kind = TrophyKind::Of(Type::InventoryItem);
        // Items from messages come here as well, and their reward can be without a prize. So this
        // must be checked before `Offered` reads the prize.
        const auto offered = _prize.Prize ? Offered(&UserPrizeOrder::InventoryItemsOrder, type->Id) : std::nullopt;
        const auto trophy = Add(Type::InventoryItem, type->Id, FirstOf(offered, {}, kind.Weight));
        trophy->Count = 1;
        trophy->Rareness = static_cast<int32_t>(rareness);
        trophy->Name = LocalizedText::TextOf(type->Name);
        // An item of level 5 shows "+5". Level 0 shows nothing.
        trophy->TopValue = level ? Format("+{0}", level) : String("");
        trophy->BottomValue = CountText(1);
        trophy->Description = Localized(kind.DescriptionKey(type->Id));
    }

    void AddSkins(const UserPrize& prize) {
        if (Excludes(Type::SectorSkin)) return;
        const auto& kind = TrophyKind::Of(Type::SectorSkin);
        // Combines equal skins into one icon. Three skins of the same type and template give one
        // icon with the number 3, but a different template gets its own icon, because its duration
        // and bonuses can differ. A group has at least one member, so reading the first is
        // allowed. The order 0 doesn't pass through `FirstOf`, so these icons come first.
        for (const auto& [type, ofType] : OrNone(prize.TemporarySkins).GroupBy(&TemporarySkin::SkinTypeId))
            ForEach(ofType.GroupBy(&TemporarySkin::SkinTemplateId),
                    [&](const auto& same) { AddSkin(same.Value[0], same.Value.Count(), 0); });
        // These skins are given only as type ids, without an effect. So there is no duration, and
        // the icon shows no number.
        for (const auto id : OrNone(prize.SectorSkinTypes)) {
            const auto trophy = Add(Type::SectorSkin, id, ItemOrder(kind, id, id));
            trophy->Count = 1;
            trophy->Name = GetSkinName(id);
            trophy->Description = Localized(kind.DescriptionKey(id));
        }
    }

    static String GetSkinName(int32_t typeId) {
        // If the static data doesn't know the skin, its name comes from the general texts for
        // trophies.
        const auto type = StaticData::GetSectorSkinType(typeId);
        return type ? LocalizedText::TextOf(type->NameLocalized)
                    : Localized(TrophyKind::Of(Type::SectorSkin).NameKey(typeId));
    }

    // `skin` and its `SkinEffectInfo` must not be null. The order is used as it is, so 0 means the
    // first position here.
    void AddSkin(const Ref<const TemporarySkin>& skin, int32_t count, int32_t order) {
        const auto type = StaticData::GetSectorSkinType(skin->SkinTypeId);
        const auto& action = skin->SkinEffectInfo->PeriodicAction;
        const auto& gift = action ? action->TroopsAction : nullptr;
        // Counts the benefits for the description. Each additional effect counts as one, and so
        // does each type of troops that the skin gives regularly, whatever the number of units.
        // Two effects and a gift with three troop types make 5.
        const auto bonuses = skin->AdditionalEffectInfos.Count() + (gift ? gift->Troops->CountByType.Count() : 0);
        const auto trophy = Add(Type::SectorSkin, skin->SkinTypeId, order);
        trophy->Count = count;
        trophy->Skin = skin;
        trophy->Name = GetSkinName(skin->SkinTypeId);
        trophy->BottomValue = CountText(count);
        trophy->TopValue = TimeTextUnlessRating(TimeSpan::FromSeconds(skin->SkinEffectInfo->TimeSeconds));
        // The bonus is stored in points, but players see it as a percentage. An unknown skin type
        // has no bonus to show.
        if (type && type->DefenceBonusPoints)
            trophy->ExtraValue =
                PercentText(DefenseCenterWrapper::ConvertDefenceBonusToPercentage(*type->DefenceBonusPoints));
        trophy->Description = Localized("trophyItems-description-temporarySkin", bonuses);
    }

    Ref<TrophyItemData> AddEffect(Type type, EffectTypeId effect) {
        const auto id = static_cast<int32_t>(effect);
        const auto offered = _prize.Prize ? Offered(&UserPrizeOrder::EffectsOrder, id) : std::nullopt;
        // Effects have no usual weight. Without an order from an offer, the 0 becomes the last
        // position.
        const auto trophy = Add(type, id, FirstOf(offered, {}, 0));
        trophy->Name = Localized(Format("controls-EffectType-{0}", effect));
        // This key contains the number of the effect, while the key for the name contains the
        // effect as `Format` prints it. So a change to the enum can affect both texts.
        trophy->Description = Localized(Format("trophyItems-description-effect-{0}", id));
        return trophy;
    }

    void AddEffect(const EffectInfo& effect) {
        const bool isCombined = _configuration.CombinedExperienceAndWisdomBonuses;
        // Skips the effect for wisdom points if it has no meaning of its own. In the combined
        // mode, the icon for experience gets a text for both below. The other case matches
        // `AddPrize`, which then shows no wisdom points either.
        if (effect.TypeId == EffectTypeId::WisdomPointsBonus &&
            (isCombined || Features()->WisdomSkills->ExperienceInfluenceEnabled))
            return;
        const auto trophy = AddEffect(Type::Effect, effect.TypeId);
        if (isCombined && effect.TypeId == EffectTypeId::ExperienceBonus) {
            trophy->Name = Localized("controls-trophyItem-effect-experienceAndWisdomCombined");
            trophy->Description = Localized("trophyItems-description-experienceAndWisdomCombined");
        }
        trophy->TopValue = TimeTextUnlessRating(TimeSpan::FromSeconds(effect.TimeSeconds));
        trophy->ExtraValue = EffectText(effect);
        // Replaces the description that was set above, because this one contains the number of
        // robberies. A missing power counts as 0.
        if (effect.TypeId == EffectTypeId::AdditionalRobberies)
            trophy->Description = Localized("trophyItems-description-moreRobberies", effect.Power.value_or(0));
    }

    /// Adds the icon for a benefit of a skin, such as regular gifts or bonuses.
    void AddSkinBonus(const EffectInfo& effect) {
        if (Excludes(Type::SectorSkinBonus)) return;
        // Troops come before the power: an effect that has both shows only the troops. An effect
        // that has neither gets no icon.
        if (const auto& action = effect.PeriodicAction; action && action->TroopsAction) {
            for (const auto& [id, count] : action->TroopsAction->Troops->CountByType) {
                const auto type = StaticData::GetObjectType(id);
                if (!type) continue;  // unknown type, because the server's data is newer than the client's
                const auto trophy = AddEffect(Type::SectorSkinBonus, effect.TypeId);
                // Replaces the picture of the effect with the picture of the unit. The effect
                // remains the id of the icon, so several units of one gift share the same id.
                trophy->Picture = ToString(id);
                trophy->Name = Localized("controls-blackMarketTempSkinItem-periodicTroopsBonusName",
                                         LocalizedText::TextOf(type->Name), TimeText(action->Period));
                trophy->BottomValue = WithFormat(FormatHelper::Amount(static_cast<double>(count)));
            }
        } else if (effect.Power) {
            // The result can be used without a check, because `AddEffect` always creates an icon.
            AddEffect(Type::SectorSkinBonus, effect.TypeId)->ExtraValue = EffectText(effect);
        }
    }

    void AddBattle(const BattleResult& battle) {
        // The position in this array is also the id of the rating, which selects the picture and
        // the description. New ratings belong at the end, so that the existing ids don't change.
        const std::pair<int64_t, const char*> ratings[] = {{battle.RatingPointsAttacker, "attack"},
                                                           {battle.RatingPointsDefender, "defence"},
                                                           {battle.RatingPointsRobber, "robbery"},
                                                           {battle.RatingPointsRaids, "raids"},
                                                           {battle.RatingPointsFutureRaids, "futureRaids"}};
        // Increases for each rating, also for those with 0 points that get no icon. If the player
        // gets points only for defence, the icon has the id 1, not 0.
        int32_t rating = 0;
        for (const auto& [points, name] : ratings)
            if (const auto trophy = AddAmount(Type::Rating, static_cast<double>(points), rating++))
                trophy->Name = Localized("trophyItems-name-ratingOf",
                                         Localized(String::Concat({"forms-userInfo-rating-", name})));
        for (const auto& tournament : OrNone(battle.StatisticsByTournament)) {
            // Points for a tournament that isn't in the current list are left out, because the
            // list below is then empty.
            const bool runs = _user.GlobalEvents().Tournaments().Any(
                [&](const auto& state) { return state->PrototypeId == tournament->PrototypeId; });
            for (const auto& points :
                 runs ? OrNone(tournament->Statistics) : List<Ref<TournamentStatisticsItem>>::New())
                if (const auto trophy =
                        AddAmount(Type::TournamentPoints, points->Value, static_cast<int32_t>(points->StatsType)))
                    AddTournamentTexts(*trophy, points->StatsType, ToInt32(tournament->QuestId));
        }
        // Flags matter only to members of an alliance. The check also makes sure that the
        // comparison with the id of the player's alliance makes sense in `AddFlags`.
        const auto& flags = battle.AllianceCityFlagResult;
        if (flags && !flags->FlagsSnatched.IsNullOrEmpty() && _user.Alliance().HasAlliance())
            AddFlags(battle, flags->FlagsSnatched);
    }

    /// Adds the name and the description of the tournament for which the player has earned points. If the tournament is
    /// already over, its data is gone, so the description stays empty.
    void AddTournamentTexts(TrophyItemData& trophy, TournamentStatsType points, int32_t questId) const {
        // Removes the general description from `AddAmount` first, so that it doesn't remain if the
        // function returns early. The general name does remain in this case.
        trophy.Description = "";
        const auto state = _user.GlobalEvents().GetTournamentByQuestId(points, questId);
        if (!state) return;
        const auto quest = _user.Quests().GetQuestById(questId);
        if (quest && !String::IsNullOrEmpty(LocalizedText::TextOf(quest->Name)))
            trophy.Name = LocalizedText::TextOf(quest->Name);
        // A tournament with rounds uses a common text. Others use the text of their quest, and
        // without a quest the description stays empty.
        if (state->RoundData)
            trophy.Description = Localized("trophyItems-description-tournamentPoints");
        else if (quest)
            trophy.Description = LocalizedText::TextOf(quest->GlobalMissionBonusDescription);
    }

    /// The winner of a battle for a city captures flags, and each flag is worth some points. Adds an icon with the sum
    /// of these points. The sum is negative if the player's side has lost the battle. If the flag of the player's
    /// alliance is among the captured flags, it also gets an icon of its own.
    void AddFlags(const BattleResult& battle, const List<Ref<AllianceCityFlag>>& flags) {
        const auto alliance = _user.Alliance().Id();
        // The player takes part through the alliance or alone, so either match is enough. Anyone
        // who isn't on the attacker's side counts as a defender.
        const bool isAttacker = battle.AttackerAllianceId == alliance || battle.AttackerUserId == _user.Id();
        // Both sides are compared because a defender wins when the attacker loses. If the attacker
        // hasn't won and the player isn't the attacker, both values are false, so the result is
        // true.
        const bool isWon = battle.AttackerWon == isAttacker;
        const auto own = flags.FirstOrDefault([&](const auto& flag) { return flag->OwnerAllianceId == alliance; });
        if (own && !Excludes(Type::AllianceFlagItem)) {
            // The order 0 is set directly, so the flag comes first, together with the sum of
            // points below.
            const auto trophy = Add(Type::AllianceFlagItem, 0, 0);
            const auto worth = RoundDown(own->Points);
            trophy->IsPositiveValue = isWon;
            // The frame of the icon supports categories up to 3, so higher ones are shown as 3.
            trophy->Rareness = std::min(AllianceTacticsWrapper::GetFlagCategoryByPoints(worth), 3);
            trophy->TopValue = FormatHelper::Amount(worth);
            trophy->Name = Localized(TrophyKind::Of(Type::AllianceFlagItem).NameKey(0));
            trophy->BottomValue = _user.Alliance().ShortName();
            trophy->Description =
                Localized(isWon ? "trophyItems-description-myFlag-returned" : "trophyItems-description-myFlag-losted");
        }
        // Rounds each flag before adding, so that the sum agrees with the values of the single
        // flags. Flags with 10.6 and 5.7 points give 10 + 5 = 15, although their exact sum is
        // 16.3.
        const auto points = flags.Sum([](const auto& flag) { return RoundDown(flag->Points); });
        const auto trophy = AddAmount(Type::AlliancePointsItem, isWon ? points : -points);
        // Without points there is no icon, so the categories aren't needed either.
        if (!trophy) return;
        // Replaces the usual weight, so that the points also come first.
        trophy->PromoOrder = 0;
        // Counts the flags of each category, with a minus sign after a defeat. Two flags of
        // category 1 and one of category 2 give 2 and 1 after a victory, and -2 and -1 after a
        // defeat. Here the categories aren't limited to 3.
        auto byCategory = Dictionary<int32_t, int32_t>::New();
        for (const auto& flag : flags) {
            const int32_t category = AllianceTacticsWrapper::GetFlagCategoryByPoints(RoundDown(flag->Points));
            byCategory.Set(category, byCategory.GetValueOrDefault(category) + (isWon ? 1 : -1));
        }
        trophy->FlagsByCategory = byCategory;
    }

    const UserReadGuard& _user;
    const CombinedUserPrize& _prize;
    const TrophyConfiguration& _configuration;
    // Collects the icons in the order in which they are created. `Make` returns them sorted.
    Trophies _trophies = Trophies::New();
};

}

// All the `Get` functions end here, so a change to the icons applies to every source of rewards.
Trophies TrophyDataFactory::Make(const UserReadGuard& user, const CombinedUserPrize& prize,
                                 const TrophyConfiguration& configuration) {
    return TrophyMaker(user, prize, configuration).Make();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const Ref<const UserPrize>& prize,
                                const TrophyConfiguration& configuration) {
    // Needs no check for null, because `Make` of `TrophyMaker` skips a missing prize.
    return Make(user, prize, configuration);
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const Ref<const Message>& message,
                                const TrophyConfiguration& configuration) {
    // Returns an empty list for a missing message, not null, so that callers can go through the
    // result directly. The other sources below do the same.
    return message ? Make(user, CombinedUserPrize(*message), configuration) : Trophies::New();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const Ref<const AchievementType>& type, int32_t level,
                                const TrophyConfiguration& configuration) {
    return type ? Make(user, CombinedUserPrize(*type, level), configuration) : Trophies::New();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const Ref<const AllianceAchievementBonusInfo>& info,
                                const TrophyConfiguration& configuration) {
    return info ? Make(user, CombinedUserPrize(*info), configuration) : Trophies::New();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const Ref<const TemporarySkin>& skin,
                                const TrophyConfiguration& configuration) {
    return skin ? Make(user, CombinedUserPrize(*skin), configuration) : Trophies::New();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const List<Ref<EffectItem>>& effects,
                                const TrophyConfiguration& configuration) {
    return effects ? Make(user, CombinedUserPrize(effects), configuration) : Trophies::New();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const List<Ref<LightEffectItem>>& effects,
                                const TrophyConfiguration& configuration) {
    return effects ? Make(user, CombinedUserPrize(effects), configuration) : Trophies::New();
}

Trophies TrophyDataFactory::Get(const UserReadGuard& user, const Dictionary<int32_t, int32_t>& items,
                                const TrophyConfiguration& configuration) {
    return Make(user, CombinedUserPrize(items), configuration);
}

static const char* GetPlainPicture(const BlackMarketItem& item) {
    // The first match wins. An item that contains a bonus pack is shown as a chest, even if it
    // also has a boost.
    if (item.StaticBonusPackData || item.BluelightBonusData) return "Chest";
    if (item.RaidLocationsBonusData) return "Raids";
    return item.BoostData ? "Time" : "Gift";
}

Ref<TrophyItemData> TrophyDataFactory::GetIcon(const UserReadGuard& user, const BlackMarketItem& item) {
    // The threshold of 1 hides the number, because this icon stands for the item itself and not
    // for a quantity.
    const auto trophies = Get(user, {{item.Id, 1}}, {.CountVisibilityThreshold = 1});
    // Some items have several icons, such as a pack with gates and towers. Then the one that comes
    // first in the sorted list represents the item.
    if (trophies.Count() > 0) return trophies[0];
    const auto icon = TrophyItemData::WithPicture(GetPlainPicture(item));
    // The plain picture doesn't say how long a boost lasts, so its duration is added.
    if (item.BoostData) icon->TopValue = TimeText(TimeSpan::FromSeconds(item.BoostData->TimeSeconds));
    return icon;
}

/// For scouts, the attack is the strength of their reconnaissance.
TrophyDataFactory::Power TrophyDataFactory::GetPower(const UserReadGuard& user, const SceneObjectType& troops) {
    const bool isRecon = troops.TroopsInfo->KindId == TroopsKindId::Recon;
    Power power{isRecon ? user.Troops().GetReconPower(troops) : user.Troops().GetAttackPower(troops),
                user.Troops().GetAverageDefenderPower(troops)};
    // Adds the greatest possible bonus to the power of one unit. With a power of 100 and a bonus
    // of 50, three units reach (100 + 50) * 3 = 450 in `DescribeTroops`.
    if (const auto& support = troops.TroopsInfo->SupportParameters) {
        power.Attack += isRecon ? support->MaxIntelligence() : support->MaxAttack();
        power.Defence += support->MaxDefence();
    }
    return power;
}

String TrophyDataFactory::GetStrength(const EffectItem& effect) {
    // Builds a temporary `EffectInfo`, so that active effects use the same formats as rewards.
    // Only the type and the power are filled in, and `ActiveState` must not be null.
    EffectInfo info;
    info.TypeId = effect.TypeId;
    info.Power = effect.ActiveState->Power;
    return EffectText(info);
}

Ref<TrophyItemData> TrophyDataFactory::GetIcon(const UserReadGuard& user, const Ref<EffectItem>& effect) {
    const auto trophies = Get(user, List<Ref<EffectItem>>{effect});
    // The list can be empty, for example for the wisdom effect when `AddEffect` skips it. The
    // caller still gets a picture in this case. `effect` itself must not be null.
    return trophies.Count() > 0 ? trophies[0]
                                : TrophyItemData::WithPicture(
                                      TrophyKind::Of(Type::Effect).PictureOf(static_cast<int32_t>(effect->TypeId)));
}

using Choices = List<Ref<SelectableTrophyItemsHolder>>;

/// Returns the icons of a reward that the player can select. If the reward has no icon, returns the picture of a gift,
/// because the player must still be able to select the reward.
static Trophies GetOption(const UserReadGuard& user, const Ref<const UserPrize>& prize,
                          const TrophyConfiguration& configuration) {
    auto trophies = TrophyDataFactory::Get(user, prize, configuration);
    if (trophies.Count() > 0) return trophies;
    const auto& items = prize->BlackMarketItems;
    // The first item gives the default icon its name, so that the player can tell such rewards
    // apart. Without an item, the general name is used.
    const auto item =
        items.IsNullOrEmpty() ? nullptr : StaticData::Current()->BlackMarketData->GetType(items.Keys().First());
    constexpr int32_t AnyId = 0;
    const auto& kind = TrophyKind::Of(TrophyTypes::GlobalQuestBonus);
    const auto defaultIcon = New<TrophyItemData>();
    defaultIcon->TrophyType = kind.Type;
    defaultIcon->Picture = kind.Picture;
    defaultIcon->Name = item ? LocalizedText::TextOf(item->Name) : Localized(kind.NameKey(AnyId));
    trophies.Add(defaultIcon);
    return trophies;
}

// All icons of a reward get the same id, so the player selects the whole reward, whichever of its
// icons is tapped. Can be called several times to collect different rewards in one group.
void SelectableTrophyItemsHolder::Add(const Trophies& trophies, int32_t rewardId) {
    for (const auto& trophy : trophies) {
        const auto option = New<SelectableTrophyData>();
        option->InnerTrophyData = trophy;
        option->SelectableId = rewardId;
        States.Add(option);
    }
}

/// Adds the rewards that the player always gets. Each one becomes a group with a single option, so there is nothing to
/// select.
static void AddFixed(Choices& choices, const UserReadGuard& user, const Ref<const UserPrize>& prize,
                     const TrophyConfiguration& configuration) {
    // The reward is optional, for example when an offer has no secondary prize. Then no group is
    // added.
    if (!prize) return;
    // Splits the reward into its icons: a reward with three icons becomes three groups, and all of
    // them have the same reward id.
    for (const auto& trophy : TrophyDataFactory::Get(user, prize, configuration)) {
        const auto group = New<SelectableTrophyItemsHolder>();
        group->Add({trophy}, prize->BonusesId);
        choices.Add(group);
    }
}

Choices TrophyDataFactory::GetSelectable(const UserReadGuard& user, const Ref<const QuestState>& questState,
                                         const TrophyConfiguration& configuration) {
    if (!questState) return nullptr;
    auto choices = Choices::New();
    const auto quest = user.Quests().GetQuestById(questState->QuestId);
    // Combines the bonuses of the state with those of the quest, so that the player sees one list.
    // They come before the groups with a choice. If the quest isn't found, only the bonuses of the
    // state are used.
    AddFixed(choices, user, UserPrize::Merge(questState->Bonuses, quest ? quest->Bonuses : nullptr), configuration);
    if (!questState->SelectableBonuses) return choices;
    // Each slot becomes one group, which contains all the rewards the player can choose from. If a
    // slot has two rewards and one of them has two icons, the group has three options, but only
    // two different ids.
    for (const auto& slot : questState->SelectableBonuses) {
        const auto group = New<SelectableTrophyItemsHolder>();
        for (const auto& prize : slot->Bonuses) group->Add(GetOption(user, prize, configuration), prize->BonusesId);
        choices.Add(group);
    }
    return choices;
}

/// Returns the rewards of an offer. The player gets all of them, so each group has a single option and there is nothing
/// to select. Returns null if there is no reward.
Choices TrophyDataFactory::GetSelectable(const UserReadGuard& user, const Ref<const UnitedPrize>& prize,
                                         const TrophyConfiguration& configuration) {
    if (!prize) return nullptr;
    auto choices = Choices::New();
    // The two parts are sorted separately, so everything from the primary prize comes before the
    // secondary prize, whatever the order of the icons is.
    AddFixed(choices, user, prize->PrimaryPrize, configuration);
    AddFixed(choices, user, prize->SecondaryPrize, configuration);
    return choices;
}

}
