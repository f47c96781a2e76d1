/*
 * Plays purchases through the client's screens against a sandbox server and compares what the
 * screen says about price and time with what the server books. Several tests prepare the player's
 * state on the server, enter the game and run a table of deals through `Take`, which opens a
 * screen, reads the price, taps the button and polls the server's state until the payment shows.
 * The deals of a table share one player and run in order, so an entry may need the work or the
 * stock that earlier ones left. The other tests use the same readers and state snapshots to check
 * questions, speed-up items, training times and refunds.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <set>
#include <utility>

#include "app/PreparedPlayer.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/config/StaticBlackMarketData.h"
#include "model/config/TechnologyTypeId.h"
#include "model/economy/TechnologyCenter.h"
#include "model/economy/TechnologyWrapper.h"
#include "model/economy/ExternalBuilding.h"
#include "model/economy/ExternalSlotsData.h"
#include "model/economy/StaticExternalSlotsData.h"
#include "model/heroes/DragonWrapper.h"
#include "model/heroes/InventoryWrapper.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserInventoryData.h"
#include "model/heroes/SkillWrapper.h"
#include "model/heroes/UserGeneralInfo.h"
#include "model/heroes/UserGeneralsData.h"
#include "model/heroes/UserMonstersData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/map/MapPos.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/TroopsWrapper.h"
#include "model/army/Unit.h"
#include "model/army/UnitWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/ConstructionData.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserReadGuard.h"
#include "model/sector/SectorWrapper.h"
#include "model/army/TroopsFactory.h"
#include "model/army/TroopsFactoryWrapper.h"
#include "model/army/UserTroopsData.h"
#include "model/settings/FeatureSettings.h"
#include "screens/boosts/BoostState.h"
#include "screens/boosts/BoostsHelper.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/BuildingStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MarketStates.h"
#include "screens/forms/PurchaseStates.h"
#include "screens/forms/TroopsStates.h"
#include "screens/profile/WisdomContexts.h"
#include "screens/purchase/ItemPurchase.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// A purchase in a screen. The button shows the price that the server must charge.
struct Deal {
    std::string Name;
    // `Refuse` runs this again after each "No", so it must reach the same offer a second time,
    // from whatever screens the refusal left open, and must not pay for the deal itself.
    std::function<void()> Open;
    // If this is the "Yes" of an entry in `Questions`, the question is already open when the deal
    // starts, and `Take` refuses it once before it pays.
    std::string Button;
    /// The node that shows the price, if this isn't the button.
    std::string Price = "";
    /// The node that shows how long the work takes. `Took` returns the time on the server.
    std::string Time = "";
    // Without this, `Take` doesn't compare times. For a deal that shows no price, a result above
    // zero is the only sign that the purchase went through, so it must return zero until the work
    // has begun.
    std::function<TimeSpan(const UserGameData&)> Took = {};
    /// The resource of the price if the screen shows only a number.
    double Resources::* Currency = &Resources::GoldMoney;
};

// Joins all digits of the text and drops the rest, so "1,250" gives 1250 whatever the separator
// is. Because of this the text must hold a single whole number: "1.5" would give 15, and two
// numbers would run together. A text without digits gives 0.
double ToNumber(const std::string& text) {
    std::string digits;
    for (const char c : text)
        if (std::isdigit(static_cast<unsigned char>(c))) digits += c;
    return digits.empty() ? 0 : std::stod(digits);
}

/// Returns the seconds in a text such as "Upgrade time: 3m 30s" or "Costs 25 dust. Takes 1h.". Ignores a limit after
/// "/".
double ToSeconds(const std::string& text) {
    double seconds = 0;
    // Each number counts with the letter right behind it. In "3m 30s" the 3 is followed by "m" and
    // gives 180, then 30 with "s" makes it 210. In "Costs 25 dust. Takes 1h." a space follows 25,
    // so its factor is 0 and only the hour counts, 3600.
    for (size_t i = 0; i < text.size() && text[i] != '/'; ++i) {
        if (!std::isdigit(static_cast<unsigned char>(text[i]))) continue;
        size_t length = 0;
        const double number = std::stod(text.substr(i), &length);
        // `length` is how many characters `stod` has used, so `i` now stands on the unit, and the
        // loop's own step moves past it. A number at the very end of the text has no unit and adds
        // nothing.
        i += length;
        const char unit = i < text.size() ? text[i] : ' ';
        seconds += number * (unit == 'd' ? 86'400 : unit == 'h' ? 3600 : unit == 'm' ? 60 : unit == 's' ? 1 : 0);
    }
    return seconds;
}

// Ties a row of the price control to a field of `Resources`. Reading a price, checking a refusal
// and comparing the payment all go through the one list below, so a resource without an entry
// there is neither read from a row nor compared.
struct Amount {
    const char* Row;  // a row of `Controls/Price`
    double Resources::* Of;
    double Mined = 0;  // the most that the base produces during a purchase
};
constexpr Amount Amounts[] = {{"Money", &Resources::Money, 5},
                              {"Uranium", &Resources::Uranium, 5},
                              {"Titanite", &Resources::Titanite, 5},
                              {"Gold", &Resources::GoldMoney},
                              {"Topazes", &Resources::Topazes},
                              {"BlackCrystals", &Resources::BlackCrystals},
                              {"Biochips", &Resources::Biochips},
                              {"Plasma", &Resources::FuturePlasma},
                              {"Items", &Resources::ConstructionItems}};

/// Reads a price from a `Controls/Price` or a number. Returns an empty price if the node doesn't exist.
Ref<Resources> ReadPrice(const std::string& node, double Resources::* currency) {
    const auto price = New<Resources>();
    if (!ScreenPlayer::Shows(node)) return price;
    // A price shows rows only for some resources. A row that isn't on the screen is skipped and
    // its field keeps the initial value of the new object.
    for (const auto& each : Amounts)
        if (const auto value = node + "/" + each.Row + "/Value"; ScreenPlayer::Shows(value))
            (*price).*each.Of = ToNumber(ScreenPlayer::Read(value));
    // Nothing came from the rows, so the node itself is taken as a plain number in the deal's
    // currency. A node that reads "250" becomes 250 gold unless the deal names another field.
    if (price->IsEmpty()) (*price).*currency = ToNumber(ScreenPlayer::Read(node));
    return price;
}

// Asks the server rather than the client's model, so the checks see what was really booked and not
// what the client expects. Each call is a new request with its own snapshot: values that have to
// fit together must come from one result, and changes to the result don't reach the server.
Ref<UserGameData> OnServer(const ScreenPlayer& player) {
    return JsonMain::FromJsonStr<User>(player.server.Get("state.wire"))->GameData;
}

/// Waits until a node shows the same text for 40 frames, because numbers are animated.
void AwaitRest(std::string_view node) {
    std::string told;
    // The frame that brings a new text counts as its first, because `still` goes back to 0 and the
    // loop then raises it to 1; 39 more frames with the same text end the wait. A node that isn't
    // shown counts as an empty text, so the function also returns if it never appears. There is no
    // upper limit, so this doesn't suit a text that keeps changing.
    for (int still = 0; still < 40; ++still) {
        Engine::Frame();
        const auto now = ScreenPlayer::Shows(node) ? ScreenPlayer::Read(node) : "";
        if (std::exchange(told, now) != now) still = 0;
    }
}

// The two buttons of a popup that can stand between the tap on a price and the payment.
struct Question {
    const char *Agree, *Refuse;
};
// `Take` looks for these popups on every poll while it waits for the payment. A new kind of
// question needs an entry here, or nobody answers it and the purchase never arrives.
constexpr Question Questions[] = {
    {"PurchaseConfirmationPopup/Box/Answers/Ok", "PurchaseConfirmationPopup/Box/Answers/Cancel"},
    {"SlotsUnlockPopup/Box/Answers/Ok", "SlotsUnlockPopup/Box/Answers/Cancel"},
    {"AlertPopup/Box/Answers/First", "AlertPopup/Box/Answers/Second"}};

/// Answers "No", checks that the player pays nothing, and opens the deal again.
void Refuse(ScreenPlayer& player, const Deal& deal, const Question& question, const Ref<Resources>& before) {
    player.Tap(question.Refuse);
    player.AwaitGone(question.Refuse);
    // If the refusal failed to stop the purchase, these frames give its request a chance to go out
    // before the state is read.
    ScreenPlayer::PlayFrames(3);
    // A positive difference is a payment. The base goes on mining, so a resource may have grown:
    // 30000 before and 30003 now give -3. That's why the check asks for at most 0 and not for
    // exactly 0.
    const auto taken = before - OnServer(player)->Account->Resources;
    for (const auto& each : Amounts) EXPECT_LE((*taken).*each.Of, 0) << each.Row << " after " << question.Refuse;
    // The refusal may have closed more than the question, so the deal starts over and the caller
    // finds its button on the screen as before.
    deal.Open();
    player.Await(deal.Button);
}

// Makes one purchase and compares screen and server. The order matters: the price and the time are
// read before the tap, since the screen can change with the purchase, and the account is read just
// before it, so that little mining falls between the two snapshots.
void Take(ScreenPlayer& player, const Deal& deal) {
    SCOPED_TRACE(deal.Name);
    ScreenPlayer::PlayFrames(60);  // Popups about the previous purchase can open now.
    AppViewModel::CloseAllPopups();
    deal.Open();
    player.Await(deal.Button);
    // Used only if the deal names no node for its price. The button must already be on the screen
    // here, because the choice depends on whether its "Cost" child is shown at this moment.
    const auto onButton = ScreenPlayer::Shows(deal.Button + "/Cost") ? "/Cost" : "/Price";
    const auto price = deal.Price.empty() ? deal.Button + onButton : deal.Price;
    // A price that is read while its number still runs up would be too low, and the right payment
    // would then look like an overcharge.
    AwaitRest(price);
    // A deal that starts inside `PurchaseConfirmationPopup` is left alone, because closing the
    // popups would take away the very button that is about to be tapped.
    if (!deal.Button.starts_with("PurchaseConfirmationPopup"))
        AppViewModel::ModalPopups()->CloseAllPopups();  // The open popups show rewards.
    const auto asked = ReadPrice(price, deal.Currency);
    const double seconds = deal.Time.empty() ? 0 : ToSeconds(player.Read(deal.Time));
    // The wait below needs a price or a duration to notice that the purchase happened. A failed
    // assertion leaves only this function, so the caller's loop still goes on to the next deal.
    ASSERT_TRUE(!asked->IsEmpty() || deal.Took);  // Some work takes only time.
    const auto before = OnServer(player)->Account->Resources;
    // Holds addresses and not texts, which is enough because all of them come from `Questions`.
    // `insert` reports success only the first time, so each question is refused once per deal and
    // agreed to after that.
    std::set<const char*> refused;
    // Covers deals whose button is itself the "Yes" of a question. It is open before any tap on a
    // price, so it has to be refused here and not in the wait below.
    for (const auto& question : Questions)
        if (deal.Button == question.Agree && refused.insert(question.Refuse).second)
            Refuse(player, deal, question, before);
    player.Tap(deal.Button);
    Ref<UserGameData> after;
    Ref<Resources> taken;
    // Runs repeatedly until the payment is seen. A question that is open gets its answer first,
    // since the server can't book anything while the client is still asking.
    player.Await([&] {
        for (const auto& question : Questions) {
            if (!ScreenPlayer::Shows(question.Agree)) continue;
            // A popup without a visible "No" can't be refused and is agreed to at once. Otherwise
            // the first sight of a question leads to a refusal and a new tap on the price. This
            // poll then ends, because the popups it was looking at have changed; the next one
            // finds the question again and agrees.
            if (ScreenPlayer::Shows(question.Refuse) && refused.insert(question.Refuse).second) {
                Refuse(player, deal, question, before);
                player.Tap(deal.Button);
                return false;
            }
            player.Tap(question.Agree);
        }
        after = OnServer(player);
        taken = before - after->Account->Resources;
        // Work that costs only time leaves no trace in the account, so the purchase counts as done
        // as soon as the work has a duration on the server.
        if (asked->IsEmpty()) return deal.Took(*after) > TimeSpan();
        // More than half of the asked amount is enough to see that the payment has arrived. Mining
        // can hide a part of it: of 20 uranium with 5 mined meanwhile only 15 seem to be taken,
        // which is still above 10. The exact amount is checked below, so a somewhat wrong charge
        // ends in a readable failure and not in an endless wait.
        return std::ranges::any_of(Amounts, [&](const Amount& each) {
            return (*asked).*each.Of > 0 && (*taken).*each.Of > (*asked).*each.Of / 2;
        });
    });
    // Black crystals need a question at any amount, gold and topazes from the limits in the
    // feature settings. The check works in one direction only: a question before a cheap purchase
    // is allowed.
    const bool isMuch = asked->BlackCrystals > 0 ||
                        asked->GoldMoney >= Features()->NoConfirmationGoldMoneyThreshold ||
                        asked->Topazes >= Features()->NoConfirmationTopazesThreshold;
    // Some deals begin in a popup of their own that isn't in `Questions`, such as the one for a
    // better item of the hero. Their "Ok" already is an answer, so they count as asked.
    const bool wasAsked = !refused.empty() || deal.Button.ends_with("/Answers/Ok");
    EXPECT_TRUE(wasAsked || !isMuch) << "The game must ask before the player pays so much";
    // The upper bound holds for resources that the price doesn't mention too: nothing may be taken
    // of them. For those in the price there is a lower bound as well. With 100 uranium asked, more
    // than 94 must be gone, as 5 may have been mined and 1 is left for rounding. With 250 gold it
    // must be more than 249.
    for (const auto& each : Amounts) {
        EXPECT_LE((*taken).*each.Of, (*asked).*each.Of + 1e-6) << each.Row;
        if ((*asked).*each.Of <= 0) continue;
        EXPECT_GT((*taken).*each.Of, (*asked).*each.Of - 1 - each.Mined) << each.Row;
    }
    // The tolerance grows with the length of the work: 210 seconds on the screen allow a
    // difference of 1 + 210 / 15 = 15 seconds.
    if (!deal.Took) return;
    // The server rounds the start of each soldier to a whole second.
    EXPECT_NEAR(deal.Took(*after).TotalSeconds(), seconds, 1 + seconds / 15);
}

/// Returns the duration of some work, or zero if it hasn't started.
TimeSpan TimeOf(const Ref<ConstructionObjInfo>& work) {
    // The finish time alone decides whether work is under way. If it is set, the start time must
    // be set too, because it is read without a check.
    if (!work || !work->ConstructionFinishTime) return {};
    return *work->ConstructionFinishTime - *work->ConstructionStartTime;
}

// The list must contain a match, since the result is used without a check for null. A match whose
// work hasn't started gives zero, as above.
template <class T, class Is>
TimeSpan TimeOf(const List<Ref<T>>& all, Is is) {
    return TimeOf(all.FirstOrDefault(is)->ConstructionInfo);
}

// `Build` makes the id of a building from 1000 plus its type. This constant must follow the same
// rule, or the tests would miss the added warehouse. They can't look it up by type, as the base
// may have another one.
constexpr int64_t SecondWarehouse = 1000 + BuildingTypeId::BuildingIdWarehouse;
constexpr auto Research = static_cast<int32_t>(TechnologyTypeId::UraniumProduction);
constexpr int32_t Trooper = 1, FreeTurretSlot = 40, Hoard = 3, Dead = 2;

/// Returns an object that `find` finds in the player's state.
template <class Find>
auto Own(Find find) {
    // The guard stays in a local variable so that it lives while `find` searches the state, and it
    // is then handed to `UserRef` together with the object found.
    const auto user = AppModel::ReadUser();
    return UserRef(user, find(user));
}
// Looks the building up anew for each form, so a form that opens after an upgrade gets the
// warehouse as it is then.
UserRef<SceneObject> Warehouse() {
    return Own([](const auto& user) { return user.Sector().GetBuilding(SecondWarehouse); });
}
void OpenTechnology() { AppViewModel::Forms()->Open(New<TechInfoState>(Research, false)); }
void OpenWarehouse() { AppViewModel::Forms()->Open(New<BuildingInfoState>(Warehouse())); }
void OpenMarket(Categories category) {
    AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(category));
}
void OpenHospital(HospitalTab tab) {
    const auto state = New<HospitalFormState>();
    state->TabToOpen = tab;
    AppViewModel::Forms()->Open(state);
}

// Goes through one long list of purchases with a single player. The preparation must put
// everything in place that the list needs: free builders, wounded and fallen troops, a dead
// general, a skill in progress and enough to pay for it all.
TEST(PricesTest, TheServerTakesWhatTheScreenSays) {
    ScreenPlayer player({"hospital_HealingPricePercents:50"});
    Prepare(player, [](UserGameData& data) {
        // Work that is already running could keep the deals from starting their own. An empty
        // finish time also makes `TimeOf` return zero until a deal has begun something.
        const auto stop = [](const auto& all) {
            for (const auto& each : all)
                each->ConstructionInfo->ConstructionStartTime = each->ConstructionInfo->ConstructionFinishTime = {};
        };
        stop(data.Sector->SectorScene->SceneObjects);
        stop(data.TechnologyCenter->ResearchedTechnologies);
        Build(data, BuildingTypeId::BuildingIdWarehouse, 13);
        // `Last` is the warehouse only as long as nothing else is added. `LoseTroops` appends a
        // hospital, so the level must be set before that call.
        data.Sector->SectorScene->SceneObjects.Last()->ConstructionInfo->Level = 5;
        LoseTroops(data, {LossesType::Free, LossesType::Paid});
        // The kits stand in the order of the types above, so the last one is the paid one.
        data.HospitalData->ResurrectionKits.Last()->Losses->AddTroops(10001, 6);  // Troops of the future cost less.
        data.TroopsData->TroopsFactory->Orders.Clear();
        // One stock pays for the whole list. A deal that is added to the list may need more here.
        data.Account->Resources = New<Resources>(5000, 30000, 30000, 30000, 0, 50, 0, 500, 0);
        data.MonstersData->EnergyPoints = 50;
        data.ExternalSlotsData->BuildingsData->Screws = 500;
        data.InventoryData->DustAmount = 500;
        const auto dead =
            data.GeneralsData->GeneralCollection.FirstOrDefault([](const auto& each) { return each->Id == Dead; });
        // All times are set relative to the time stored in the state and not to the clock of the
        // machine. The general has two more hours of waiting than have passed, so there is still
        // something for "a general's life" to buy off.
        dead->DeadFrom = data.NormalizationTime - TimeSpan::FromHours(1);
        dead->DeadUntil = data.NormalizationTime + TimeSpan::FromHours(3);
        data.DragonData->HitsCount = 0;
        data.DragonData->HitsRefreshTime = data.NormalizationTime + TimeSpan::FromHours(3);
        data.BlackMarketData->BoxesItems.Remove(static_cast<int32_t>(BlackMarketItemId::ItemSetAvatar));
        const auto wisdom = New<UserWisdomSkill>();
        wisdom->Id = 4;
        data.WisdomSkillsData->ActiveWisdomSkills = List<Ref<UserWisdomSkill>>{wisdom};
        data.SkillData = New<UserSkillData>();
        data.SkillData->PointDiscardsCount = 1;
        const auto skill = New<Skill>();
        skill->TypeId = 1;
        skill->ConstructionInfo = New<ConstructionObjInfo>();
        skill->ConstructionInfo->Level = 2;
        // This upgrade is already running when the player enters, three hours from its end. The
        // list has no deal that starts it, only "the end of a skill's upgrade", which finds the
        // skill by its type 1.
        skill->ConstructionInfo->ConstructionStartTime = data.NormalizationTime;
        skill->ConstructionInfo->ConstructionFinishTime = data.NormalizationTime + TimeSpan::FromHours(3);
        data.SkillData->Skills = List<Ref<Skill>>{skill};
    });
    player.Enter();
    const std::string building = "BuildingInfoForm/Window/Footer/Construction/";
    const std::string research = "TechInfoForm/Window/Footer/Research/";
    const std::string shop = "UnitShopForm/Buying/Training/", traps = "DefenseCenterForm/Buying/Training/";
    const std::string ability = "DragonAbilityInfoForm/Window/Footer/Research/";
    const std::string outside = "ExternalBuildingForm/Pages/Info/Footer/Change/";
    const std::string healing = "HospitalForm/Pages/Healing/Footer/Losses/";
    const std::string builder = "BuildingShopForm/Window/Content/Hiring/2/Hire";
    const auto openTroops = [&] {
        AppViewModel::Forms()->Open(FormType::UnitShopForm);
        player.Tap("Infantry/Content/Troops/0/Card/Head/Name");
        player.Tap("UnitShopForm/Buying/Offer/Most");
    };
    // Both "the wounded" and "the wounded at once" start here, so the first of them must leave
    // some wounded for the second. The tap on the slider chooses how many are healed.
    const auto openHealing = [&] {
        OpenHospital(HospitalTab::Healing);
        player.Tap("Healing/Content/Healing/Losses/List/0/Quantity/Slider");
    };
    // The list is a script and not a set of separate cases. "Its end" and "their end" finish what
    // an entry before them has begun. The warehouse, for example, starts at level 5: the first
    // deal begins its upgrade, the second ends it, and only then can the third buy the level after
    // it. Moving or removing an entry can break those that follow.
    const Deal deals[] = {
        {.Name = "one of two warehouses",
         .Open = OpenWarehouse,
         .Button = building + "Buttons/Action",
         .Price = building + "Buttons/Action/Cost/Price",
         .Time = building + "Buttons/Action/Cost/Time/Value",
         .Took =
             [](const auto& data) {
                 return TimeOf(data.Sector->SectorScene->SceneObjects,
                               [](const auto& each) { return each->Id == SecondWarehouse; });
             }},
        {.Name = "its end",
         .Open = [] { BoostsHelper::OpenBoostForm(Warehouse()); },
         .Button = "BuildingBoostForm/Window/Footer/Now"},
        {.Name = "its next level at once", .Open = OpenWarehouse, .Button = building + "Buttons/Instant"},
        {.Name = "a turret",
         .Open =
             [] {
                 // The player has no such turret yet, so the form gets the static type and a free
                 // slot in place of one of his buildings.
                 const auto type = StaticData::GetObjectType(BuildingTypeId::BuildingIdGunTurrets);
                 AppViewModel::Forms()->Open(New<BuildingInfoState>(type, FreeTurretSlot));
             },
         .Button = building + "Buttons/Action",
         .Price = building + "Buttons/Action/Cost/Price"},
        {.Name = "a technology",
         .Open = OpenTechnology,
         .Button = research + "Buttons/Buy",
         .Price = research + "Buttons/Buy/Cost/Price",
         .Time = research + "Buttons/Buy/Cost/Time/Value",
         .Took =
             [](const auto& data) {
                 return TimeOf(data.TechnologyCenter->ResearchedTechnologies,
                               [](const auto& each) { return each->TypeId == Research; });
             }},
        {.Name = "its end",
         .Open =
             [] { BoostsHelper::OpenBoostForm(Own([](const auto& user) { return user.Technologies()[Research]; })); },
         .Button = "TechnologyBoostForm/Window/Footer/Now"},
        {.Name = "its next level at once", .Open = OpenTechnology, .Button = research + "Buttons/Instant"},
        {.Name = "traps",
         .Open =
             [&] {
                 AppViewModel::Forms()->Open(New<DefenseCenterState>(DefenseCenterTab::Traps));
                 player.Tap("Traps/Content/Traps/0/Name");
             },
         .Button = traps + "Buttons/Train",
         .Price = traps + "Buttons/Train/Cost/Price"},
        {.Name = "a protocol",
         .Open = [] { AppViewModel::Forms()->Open(New<DefenseCenterState>(DefenseCenterTab::DefBonuses)); },
         .Button = "Bonuses/Content/Built/Protocols/0/Next/Buy",
         .Price = "Bonuses/Content/Built/Protocols/0/Next/Price"},
        {.Name = "the wounded",
         .Open = openHealing,
         .Button = healing + "Buttons/Heal/Start",
         .Price = healing + "Costs/Costs/Price",
         .Time = healing + "Costs/Costs/Time/Value",
         .Took = [](const auto& data) { return TimeOf(data.TroopsData->HealingTroops[0]->ConstructionInfo); }},
        {.Name = "their end",
         .Open = [] { OpenHospital(HospitalTab::Healing); },
         .Button = "Healing/Content/Healing/Now/Boost"},
        {.Name = "the wounded at once", .Open = openHealing, .Button = healing + "Buttons/Chosen/Revive"},
        {.Name = "the fallen",
         .Open =
             [&] {
                 OpenHospital(HospitalTab::Hospital);
                 player.Tap("Hospital/Content/Losses/Choice/All");
             },
         .Button = "HospitalForm/Pages/Hospital/Footer/Losses/Buttons/Chosen/Revive"},
        {.Name = "an item",
         .Open = [] { OpenMarket(Categories::MoneyKits); },
         .Button = "BlackMarketForm/Window/Content/Sections/0/Items/0/Buttons/Buy"},
        {.Name = "troops from the market",
         .Open = [] { OpenMarket(Categories::InfantryTroops); },
         .Button = "BlackMarketForm/Window/Content/Sections/1/Items/1/Buttons/Buy"},
        {.Name = "faster mines",
         .Open = [] { OpenMarket(Categories::ResourceAcceleration); },
         .Button = "Sections/3/Items/0/Buttons/BuyAndUse"},
        {.Name = "the end of a skill's upgrade",
         .Open = [] { BoostsHelper::OpenBoostForm(Own([](const auto& user) { return user.Skills().Get(1); })); },
         .Button = "SkillBoostForm/Window/Footer/Now"},
        {.Name = "an ability of the dragon",
         .Open = [] { AppViewModel::Forms()->Open(New<DragonAbilityInfoState>(Hoard, true)); },
         .Button = ability + "Buttons/Buy",
         .Price = ability + "Price",
         .Time = ability + "Facts/Time/Value",
         .Took =
             [](const auto& data) {
                 return TimeOf(data.DragonData->Abilities, [](const auto& each) { return each->TypeId == Hoard; });
             }},
        {.Name = "its end",
         .Open =
             [] { BoostsHelper::OpenBoostForm(Own([](const auto& user) { return user.Dragon().GetAbility(Hoard); })); },
         .Button = "DragonAbilityBoostForm/Window/Footer/Now"},
        {.Name = "a building outside",
         .Open =
             [] { AppViewModel::Forms()->Open(New<ExternalBuildingFormState>(ExternalBuildingTypeId::ScrewsMine)); },
         .Button = outside + "Buttons/Do",
         .Price = outside + "Cost/Price",
         .Time = outside + "Cost/Facts/Time/Value",
         .Took =
             [](const auto& data) {
                 return TimeOf(data.ExternalSlotsData->BuildingsData->Buildings[0]->ConstructionInfo);
             }},
        {.Name = "its end",
         .Open = [] { BoostsHelper::OpenBoostForm(BoostState::ForExternalBuilding(1)); },
         .Button = "ExternalBuildingBoostForm/Window/Footer/Now"},
        {.Name = "a better item of the hero",
         .Open = [] { AppViewModel::Popups()->Open(New<InventoryActionState>(1, false)); },
         .Button = "InventoryActionConfirmationPopup/Box/Answers/Ok",
         .Time = "InventoryActionConfirmationPopup/Box/Dust",
         .Took = [](const auto& data) { return TimeOf(data.InventoryData->InventoryItemsById[1]->ConstructionInfo); }},
        {.Name = "its end",
         .Open =
             [] {
                 BoostsHelper::OpenBoostForm(
                     Own([](const auto& user) { return user.Inventory().GetInventoryItem(1); }));
             },
         .Button = "InventoryItemBoostForm/Window/Footer/Now"},
        {.Name = "a builder",
         .Open =
             [&] {
                 AppViewModel::Forms()->Open(FormType::BuildingShopForm);
                 player.Await(builder);
                 // The builders are below the buildings, so the player scrolls until their prices are visible.
                 player.Await([&] {
                     // The node exists before it is scrolled into view, but its text is empty
                     // until then. So the text decides when to stop, with one swipe for each poll
                     // that finds it empty.
                     if (!ScreenPlayer::Read(builder).empty()) return true;
                     ScreenPlayer::Swipe(ScreenPlayer::Scaled({270, 300}), ScreenPlayer::Scaled({270, 700}));
                     return false;
                 });
             },
         .Button = builder,
         .Price = builder},
        {.Name = "a general's life",
         .Open = [] { BoostsHelper::OpenBoostForm(BoostState::ForGeneral(Dead)); },
         .Button = "GeneralReviveBoostForm/Window/Footer/Now",
         .Currency = &Resources::Topazes},
        {.Name = "what a general learns from another",
         .Open =
             [&] {
                 AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Craft));
                 player.Tap("Pages/Craft/Content/Craft/All/Generals/1");
                 player.Tap("Pages/Craft/Content/Craft/All/Generals/2");
             },
         .Button = "Pages/Craft/Footer/Improve",
         .Price = "Pages/Craft/Content/Craft/After/Price"},
        {.Name = "energy",
         .Open = [] { AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Monster)); },
         .Button = "Pages/Monsters/Content/Refill"},
        {.Name = "room for generals",
         .Open = [] { AppViewModel::Forms()->Open(New<GeneralsCenterState>(GeneralCenterCategory::Dislocation)); },
         .Button = "Pages/Dislocations/Content/All/Extend"},
        {.Name = "biochips",
         .Open = [] { AppViewModel::Forms()->Open(FormType::BioreactorForm); },
         .Button = "BioreactorForm/Window/Footer/Immediate/Buttons/Get",
         .Price = "BioreactorForm/Window/Footer/Immediate/Price"},
        {.Name = "wisdom",
         .Open = [] { AppViewModel::Popups()->Open(New<WisdomPopupState>(3)); },
         .Button = "WisdomPopup/Box/Answers/Buy"},
        {.Name = "better caravans",
         .Open = [] { OpenMarket(Categories::ProtoCrystals); },
         .Button = "BlackMarketForm/Window/Content/Sections/0/Items/1/Buttons/Buy"},
        {.Name = "room for contacts",
         .Open = [] { OpenMarket(Categories::ProtoCrystals); },
         .Button = "BlackMarketForm/Window/Content/Sections/0/Items/3/Buttons/Buy"},
        {.Name = "a place for another building outside",
         .Open =
             [] {
                 // This call opens the question by itself, so there is no earlier button to tap.
                 // The deal's button is the "Ok" of that popup, and `Take` refuses it once before
                 // it pays.
                 ItemPurchase::BuyAndUse(StaticData::Current()->BlackMarketData->GetType(
                     BlackMarketItemId::EffectAdditionalExternalSlots1C30D));
             },
         .Button = "PurchaseConfirmationPopup/Box/Answers/Ok",
         .Price = "PurchaseConfirmationPopup/Box/Price"},
        {.Name = "a look of the base",
         .Open = [] { OpenMarket(Categories::Skins); },
         .Button = "Sections/4/Items/2/Buttons/BuyAndUse"},
        {.Name = "a portrait",
         .Open =
             [&] {
                 AppViewModel::Popups()->Open(PopupType::SelectAvatarPopup);
                 player.Tap("SelectAvatarPopup/Box/Avatars/1");
             },
         .Button = "SelectAvatarPopup/Box/Usage/Answers/Use",
         .Price = "SelectAvatarPopup/Box/Usage/Price"},
        {.Name = "room for the hero's items",
         .Open =
             [&] {
                 AppViewModel::Forms()->Open(FormType::CurrentUserInfoForm, FormNavigation::OpenTab(0));
                 player.Tap("CurrentUserInfoForm/Pages/Inventory/Content/Inventory/Store/4");
             },
         .Button = "SlotsUnlockPopup/Box/Answers/Ok"},
        {.Name = "the dragon's strength",
         .Open =
             [] { AppViewModel::Forms()->Open(FormType::DragonInfoForm, FormNavigation::OpenTab(DragonTab::Battle)); },
         .Button = "Battle/Buy"},
        {.Name = "skill points taken back",
         .Open =
             [&] {
                 AppViewModel::Forms()->Open(FormType::ObeliskForm);
                 player.Tap("ObeliskForm/Window/Footer/Change");
                 player.Tap("ObeliskForm/Window/Content/Rows/0/0/Box/Discard/Less");
                 player.Tap("ObeliskForm/Window/Footer/Apply");
             },
         .Button = "BuyAndUseItemPopup/Box/Items/0/Buy"},
        {.Name = "troops",
         .Open = openTroops,
         .Button = shop + "Buttons/Train",
         .Price = shop + "Buttons/Train/Cost/Price",
         .Time = shop + "Buttons/Train/Cost/Time/Value",
         .Took =
             [](const auto& data) {
                 // The times of an order cover one soldier and not the whole order. One soldier's
                 // time is therefore multiplied by the number of soldiers in all orders of this
                 // type: at 30 seconds each, orders of 20 and 10 give 900 seconds. At least one
                 // such order must exist, which holds because `Take` asks only after the payment.
                 const auto orders = data.TroopsData->TroopsFactory->Orders.Where(
                     [](const auto& order) { return order->TypeId == Trooper; });
                 return TimeSpan(TimeOf(orders[0]->ConstructionInfo).Ticks() *
                                 orders.Sum([](const auto& order) { return order->TotalCount; }));
             }},
        {.Name = "their end",
         .Open =
             [] {
                 // Ends only the first order. The next deal, "the end of all", works on what is
                 // left in the queue.
                 BoostsHelper::OpenBoostForm(
                     Own([](const auto& user) { return user.Troops().Factory().Orders().FirstOrDefault(); }));
             },
         .Button = "TroopsOrderBoostForm/Window/Footer/Now"},
        {.Name = "the end of all",
         .Open = [] { BoostsHelper::OpenBoostForm(BoostState::ForTroopsQueue(0)); },
         .Button = "TroopsQueueBoostForm/Window/Footer/Now"},
        {.Name = "troops at once", .Open = openTroops, .Button = shop + "Buttons/BuyNow"},
        // This must be the last purchase, because it opens the report of a battle.
        {.Name = "a march",
         .Open =
             [&] {
                 const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Robbery);
                 AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                             New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
                 player.Tap("TroopsSendingForm/Window/Content/Selection/All");
             },
         .Button = "TroopsSendingForm/Window/Footer/Order/Send",
         .Time = "TroopsSendingForm/Window/Footer/Order/Way/Time/Value",
         .Took =
             [](const auto& data) {
                 const auto raid = data.WorldData->Units.FirstOrDefault([](const auto& unit) {
                     return unit->TargetUserId == 1002 && unit->ArrivalTime();
                 });
                 // If the screen asks no price, `Take` waits for this duration and calls it before
                 // the march is on its way. Zero then means that it has to go on waiting.
                 return raid ? *raid->ArrivalTime() - *raid->DepartureTime() : TimeSpan();
             }},
    };
    for (const auto& deal : deals) {
        // An exception, such as one from a wait that fails, becomes a failure with the deal's
        // name, and the rest of the list is still tried. Deals that build on the failed one may
        // then fail as well.
        try {
            Take(player, deal);
        } catch (const std::exception& e) {
            ADD_FAILURE() << deal.Name << ": " << e.what();
        }
    }
}

// Checks the wording of the question before three purchases that finish at once: a level of a
// building, a technology and troops. Nothing is bought here.
TEST(PricesTest, TheQuestionBeforeAnInstantPurchaseMentionsTheResources) {
    // Lowers the amount of gold from which the game asks to 1, so that the question appears
    // however cheap the three purchases are.
    ScreenPlayer player({"no_confirmation_goldmoney_price:1"});
    Prepare(player, [](UserGameData& data) {
        data.Account->Resources = New<Resources>(5000, 30000, 30000, 30000, 0, 50, 0, 500, 0);
        Build(data, BuildingTypeId::BuildingIdWarehouse, 13);
        // The level belongs to the warehouse that the line above has just appended, the same one
        // that `OpenWarehouse` finds by its id.
        data.Sector->SectorScene->SceneObjects.Last()->ConstructionInfo->Level = 5;
        const auto& technologies = data.TechnologyCenter->ResearchedTechnologies;
        for (const auto& each : technologies)
            each->ConstructionInfo->ConstructionStartTime = each->ConstructionInfo->ConstructionFinishTime = {};
    });
    player.Enter();
    const auto openTroops = [&] {
        AppViewModel::Forms()->Open(FormType::UnitShopForm);
        player.Tap("Infantry/Content/Troops/0/Card/Head/Name");
    };
    const std::pair<Action<>, const char*> purchases[] = {
        {&OpenWarehouse, "BuildingInfoForm/Window/Footer/Construction/Buttons/Instant"},
        {&OpenTechnology, "TechInfoForm/Window/Footer/Research/Buttons/Instant"},
        {openTroops, "UnitShopForm/Buying/Training/Buttons/BuyNow"},
    };
    for (const auto& [open, button] : purchases) {
        open();
        player.Tap(button);
        player.Await("PurchaseConfirmationPopup/Box/Text",
                     "The price also covers the resources. Confirm this purchase?");
        player.TakePicture("InstantPurchase");
        // The answer is "No" in each round, so the stock and the levels stay as prepared and the
        // three cases don't affect each other.
        player.Tap("PurchaseConfirmationPopup/Box/Answers/Cancel");
        player.AwaitGone("PurchaseConfirmationPopup");
        AppViewModel::Forms()->Close();
    }
}

// The player pays with his own gold for things that belong to the alliance, so `Take` can compare
// his account as in the other tests. The deals for a level and a technology go through popups that
// sell the alliance's cash and technology points.
TEST(PricesTest, TheServerTakesForTheAlliancesCityWhatTheScreenSays) {
    ScreenPlayer player;
    player.server.Post(
        "alliance",
        NamesToJson(
            R"({"PermissionData":{"PermissionByRank":{"80":2047}},"CreationTime":1700000000000,
                "AllianceCityData":{"Resources":{"Cash":1234,"TechPoints":3}}})",
            *TypeOf<AllianceGameData>));
    Prepare(player, [](UserGameData& data) { data.Account->Resources->GoldMoney = 5000; });
    player.Enter();
    const auto place = New<MapPos>();
    place->X = 123;
    place->Y = 80;
    // The city is founded by a command and not through the map. The deals open its forms, so the
    // client must know of the city before the first of them starts.
    New<CreateAllianceCityCmd>(place)->Execute();
    player.Await([] { return AppModel::ReadUser().Alliance().City().HasAllianceCity(); });
    const auto openCity = [] { AppViewModel::Forms()->Open(FormType::AllianceCityInfoForm); };
    const auto openTechnologies = [&] {
        openCity();
        player.Tap("AllianceCityInfoForm/Tabs/Technologies");
    };
    const std::string technology = "Pages/Technologies/Content/List/0/";
    const Deal deals[] = {
        {.Name = "its name",
         .Open =
             [&] {
                 AppViewModel::Popups()->Open(PopupType::ChangeAllianceCityNamePopup);
                 player.Type("ChangeAllianceCityNamePopup/Box/Name", "Harbour");
                 // If the server refuses the name, the player can try again.
                 player.server.Post("faults", R"([{"Method": "RenameCity", "Code": 1, "Message": "Not now"}])");
                 // This "Ok" meets the fault posted above, and the name popup has to stay open
                 // behind the error. The deal then taps the same button for the second try. `Take`
                 // reads the account only after this, so its comparison covers the second try
                 // alone.
                 player.Tap("ChangeAllianceCityNamePopup/Box/Answers/Ok");
                 player.Tap("ErrorPopup/Box/Buttons/0");
                 player.AwaitGone("ErrorPopup");
             },
         .Button = "ChangeAllianceCityNamePopup/Box/Answers/Ok"},
        {.Name = "its next level",
         .Open =
             [&] {
                 openCity();
                 player.Tap("AllianceCityInfoForm/Pages/Info/Footer/Upgrade");
             },
         .Button = "PurchaseAllianceCashPopup/Box/Answers/Ok"},
        {.Name = "the end of that", .Open = openCity, .Button = "AllianceCityInfoForm/Pages/Info/Footer/Boost"},
        {.Name = "a technology",
         .Open =
             [&] {
                 openTechnologies();
                 player.Tap(technology + "NextLevel/Upgrade");
             },
         .Button = "PurchaseAllianceTechnologyPointsPopup/Box/Answers/Ok"},
        {.Name = "its end", .Open = openTechnologies, .Button = technology + "Research/Boost"},
    };
    // Without a catch, an exception ends the whole test. The deals lean on each other here: "the
    // end of that" needs the upgrade that was bought just before, and "its end" needs the
    // technology.
    for (const auto& deal : deals) Take(player, deal);
}

TEST(PricesTest, TheServerTakesForAnAllianceWhatTheScreenSays) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) { data.Account->Resources->GoldMoney = 5000; });
    AddAllies(player);
    player.Enter();
    // User 1002 is one of the members from `AddAllies`, which therefore has to come first. The
    // attack starts while the player is in the game, so the client learns of it as news and not
    // with the state it loads.
    player.server.Post("attack", R"({"UserId": 1002, "LocationId": 2004, "Minutes": 30})");
    const auto openAttack = [&] {
        Embassy::Open(EmbassyTab::JointAttacks);
        player.Tap("EmbassyForm/Pages/Attacks/Content/List/0/Buttons/Details");
    };
    // The player joins with his own troops before the deals begin. The wait for the form to
    // disappear keeps the first deal from opening the attack while the troops are still being
    // sent.
    openAttack();
    player.Tap("JointAttackDetailsForm/Window/Content/Slots/1/Slot/Buttons/Join");
    player.Tap("TroopsSendingForm/Window/Content/Selection/All");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.AwaitGone("TroopsSendingForm");
    const Deal deals[] = {
        {.Name = "a place in a joint attack",
         .Open = openAttack,
         .Button = "JointAttackDetailsForm/Window/Content/Slots/3/Slot/Buttons/Unlock/Pay"},
        {.Name = "room for members",
         .Open =
             [&] {
                 AppViewModel::Forms()->Open(FormType::AllianceSettingsForm, New<AllianceFormState>(501));
                 player.Tap("AllianceSettingsForm/Window/Content/Ways/More");
             },
         .Button = "PurchaseConfirmationPopup/Box/Answers/Ok",
         .Price = "PurchaseConfirmationPopup/Box/Price"},
    };
    for (const auto& deal : deals) Take(player, deal);
    // Right prices aren't enough here: an error that was logged on the way fails the test too.
    EXPECT_EQ(player.errors, std::vector<std::string>());
}

TEST(PricesTest, TheServerTakesForATowerWhatTheScreenSays) {
    ScreenPlayer player({"towers_fortification_enabled", "defender_limit_enabled", "tower_resources_sendings_count:7"});
    Prepare(player, [](UserGameData& data) {
        data.Account->Resources = New<Resources>(5000, 30000, 30000, 30000, 0, 50, 0, 500, 0);
    });
    player.Enter();
    const auto openTower = [&] {
        AppViewModel::Forms()->Open(FormType::AllianceEmittersForm, New<AllianceFormState>(501));
        player.Tap("AllianceEmittersForm/Window/Content/List/1");
        // The tab is tapped each time, because `openPlaces` ends on another tab of this form and
        // the deals need the paths of the info page.
        player.Tap("EmitterInfoForm/Tabs/Info");
    };
    const auto openPlaces = [&] {
        openTower();
        player.Tap("EmitterInfoForm/Tabs/Units");
    };
    const auto openFortification = [&] {
        openTower();
        player.Tap("EmitterInfoForm/Pages/Info/Content/Fortifications/List/0");
    };
    const std::string tower = "EmitterInfoForm/Pages/Info/Content/Upgrade/Next/Part/",
                      fortification = "FortificationInfoForm/Window/Content/Upgrade/Next/Part/";
    // The deals for a part come before those that pay for everything left, so "Now" is checked
    // when a part has already been given. In the other order the part would belong to the level
    // after that.
    const Deal deals[] = {
        {.Name = "a place for defenders",
         .Open = openPlaces,
         .Button = "Pages/Units/Content/Places/2/Place/Place/Buttons/Buy"},
        {.Name = "a part of its next level",
         .Open = openTower,
         .Button = tower + "Buttons/Give",
         .Price = tower + "Price/Part"},
        {.Name = "a part of a fortification",
         .Open = openFortification,
         .Button = fortification + "Buttons/Give",
         .Price = fortification + "Price/Part"},
        {.Name = "all of that", .Open = openFortification, .Button = fortification + "Buttons/Now"},
        {.Name = "its next level", .Open = openTower, .Button = tower + "Buttons/Now"},
    };
    for (const auto& deal : deals) Take(player, deal);
}

/// Some work or a march that items can shorten.
struct Wait {
    std::string Name;
    std::function<void()> Open;
    // The test reads the result without a check, both before and after the item is used. The work
    // must therefore be running when this is called and must not be finished by a single item.
    std::function<std::optional<DateTime>(const UserGameData&)> End;
};

// Uses one item on each kind of work and compares how far the end moves on the server with the
// text beside the item.
TEST(PricesTest, AnItemTakesAsMuchTimeOffAsItSays) {
    ScreenPlayer player;
    constexpr int32_t Skilled = 1;
    Prepare(player, [](UserGameData& data) {
        // Thirty hours are meant to outlast the item. If the item finished the work, its end time
        // could be gone and there would be nothing to compare.
        const auto begin = [&](const Ref<ConstructionObjInfo>& work) {
            work->ConstructionStartTime = data.NormalizationTime;
            work->ConstructionFinishTime = data.NormalizationTime + TimeSpan::FromHours(30);
        };
        Build(data, BuildingTypeId::BuildingIdWarehouse, 13);
        begin(data.Sector->SectorScene->SceneObjects.Last()->ConstructionInfo);
        begin(data.TechnologyCenter->ResearchedTechnologies
                  .FirstOrDefault([](const auto& each) { return each->TypeId == Research; })
                  ->ConstructionInfo);
        begin(data.DragonData->Abilities.FirstOrDefault([](const auto& each) { return each->TypeId == Hoard; })
                  ->ConstructionInfo);
        const auto skill = New<Skill>();
        skill->TypeId = Skilled;
        skill->ConstructionInfo = New<ConstructionObjInfo>();
        begin(skill->ConstructionInfo);
        data.SkillData = New<UserSkillData>();
        data.SkillData->Skills = List<Ref<Skill>>{skill};
        // The player owns the items, so using them costs nothing. Each wait uses one item, so nine
        // of a kind are enough for the six of them.
        for (const int32_t id : {306, 700}) {
            const auto box = New<BmiBox>();
            box->Count = 9;
            data.BlackMarketData->BoxesItems.GetOrAdd(id) = box;
        }
        const auto joint = New<Unit>();
        // Raising the counter along with the id keeps the id unique: the next unit that the server
        // numbers from it gets another one.
        joint->UnitId = ++data.WorldData->LastUnitId;
        joint->OwnerUserId = 1001;
        joint->TargetUserId = -2004;
        // `isJoint` recognizes the unit by the presence of this value alone, so no other unit in
        // the state may have it.
        joint->CooperativeAttackId = 1;
        const auto payload = New<TroopsPayload>();
        payload->Order = TroopsOrderId::Occupation;
        payload->Troops = New<Troops>(1, 20);
        const auto ally = New<SupportTroops>();
        ally->OwnerUserId = 1002;
        ally->Troops = New<Troops>(1, 20);
        payload->SupportTroops = List<Ref<SupportTroops>>{ally};
        joint->SetPayload(payload);
        joint->MoveForward(data.NormalizationTime, TimeSpan::FromHours(30));
        data.WorldData->Units.Add(joint);
    });
    player.Enter();
    const auto endOf = [](const auto& all, auto is) {
        return all.FirstOrDefault(is)->ConstructionInfo->ConstructionFinishTime;
    };
    // Serves for the client's units as well as for the server's. The direction matters, because
    // the same unit on its way back no longer has the arrival that the item shortens.
    const auto isMarch = [](const Ref<Unit>& unit) { return unit->TargetUserId == 1002 && unit->StateMovingForward; };
    const auto isJoint = [](const Ref<Unit>& unit) { return unit->CooperativeAttackId.has_value(); };
    const Wait waits[] = {
        {"a building", [] { BoostsHelper::OpenBoostForm(Warehouse()); },
         [&](const auto& data) {
             return endOf(data.Sector->SectorScene->SceneObjects,
                          [](const auto& each) { return each->Id == SecondWarehouse; });
         }},
        {"a technology",
         [] { BoostsHelper::OpenBoostForm(Own([](const auto& user) { return user.Technologies()[Research]; })); },
         [&](const auto& data) {
             return endOf(data.TechnologyCenter->ResearchedTechnologies,
                          [](const auto& each) { return each->TypeId == Research; });
         }},
        {"a skill",
         [] { BoostsHelper::OpenBoostForm(Own([](const auto& user) { return user.Skills().Get(Skilled); })); },
         [&](const auto& data) {
             return endOf(data.SkillData->Skills, [](const auto& each) { return each->TypeId == Skilled; });
         }},
        {"an ability of the dragon",
         [] { BoostsHelper::OpenBoostForm(Own([](const auto& user) { return user.Dragon().GetAbility(Hoard); })); },
         [&](const auto& data) {
             return endOf(data.DragonData->Abilities, [](const auto& each) { return each->TypeId == Hoard; });
         }},
        {"a march",
         [&] {
             // The march is sent only if none is on its way, so another call of this function
             // would open the same march again and not start a second raid. The boost form needs
             // the unit in the client's model, hence the order: send, wait for the form to go,
             // then look the unit up.
             if (!AppModel::ReadUser().Units().Get().Any(isMarch)) {
                 const auto raid = TroopsFilterSettings::ThisUserOnSectorOrLocation(1002, {}, TroopsOrderId::Robbery);
                 AppViewModel::Forms()->Open(FormType::TroopsSendingForm,
                                             New<TroopsSendingState>(raid, TroopsFilterCategories::ThisUserAll));
                 player.Tap("TroopsSendingForm/Window/Content/Selection/All");
                 player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
                 player.AwaitGone("TroopsSendingForm");
             }
             BoostsHelper::OpenBoostForm(
                 Own([&](const auto& user) { return user.Units().Get().FirstOrDefault(isMarch); }));
         },
         [&](const auto& data) -> std::optional<DateTime> {
             return data.WorldData->Units.FirstOrDefault(isMarch)->ArrivalTime();
         }},
        {"a march with allies",
         [&] {
             BoostsHelper::OpenBoostForm(
                 Own([&](const auto& user) { return user.Units().Get().FirstOrDefault(isJoint); }));
         },
         [&](const auto& data) -> std::optional<DateTime> {
             return data.WorldData->Units.FirstOrDefault(isJoint)->ArrivalTime();
         }},
    };
    for (const auto& wait : waits) {
        SCOPED_TRACE(wait.Name);
        wait.Open();
        player.Await("Window/Content/Items/0/Use");
        const auto told = player.Read("Window/Content/Items/0/Value");
        // The old end and the present time must come from the same snapshot, because a percentage
        // is taken of the time that is left between them.
        const auto before = OnServer(player);
        const auto end = *wait.End(*before);
        player.Tap("Window/Content/Items/0/Use");
        player.Await([&] { return *wait.End(*OnServer(player)) != end; });
        // An item names either a percentage of the remaining time or a fixed time. "30%" with 30
        // hours left is 0.3 * 108000 = 32400 seconds, "8 hours" is 28800 and "15 minutes" is 900.
        // Whatever mentions neither a percent sign nor "hour" is read as minutes.
        const double off = told.find('%') != std::string::npos
                               ? ToNumber(told) / 100 * (end - before->NormalizationTime).TotalSeconds()
                               : ToNumber(told) * (told.find("hour") != std::string::npos ? 3600 : 60);
        // Guards the next check, whose tolerance of 2 seconds would accept an item that does next
        // to nothing.
        EXPECT_GT(off, 5);
        EXPECT_NEAR((end - *wait.End(*OnServer(player))).TotalSeconds(), off, 2) << told;
    }
}

// The first trooper of a beginner is trained faster than the next, so the time on the screen can't
// be twice the time of one soldier. The test measures both on their way and compares the sum.
TEST(PricesTest, ABeginnersFirstTroopsAreReadyWhenTheScreenSays) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        data.TroopsData->TroopsFactory->Orders.Clear();
        data.ConstructionData->BuildTrooperFaster = true;
        data.Account->Resources->Uranium = data.Account->Resources->Titanite = 50;  // enough for two troopers
    });
    player.Enter();
    AppViewModel::Forms()->Open(FormType::UnitShopForm);
    player.Tap("Infantry/Content/Troops/0/Card/Head/Name");
    player.Type("UnitShopForm/Buying/Training/Quantity/Number", "2");
    // The time follows the number that was typed, so it is read only when it has come to rest.
    AwaitRest("UnitShopForm/Buying/Training/Buttons/Train/Cost/Time/Value");
    const double told = ToSeconds(player.Read("UnitShopForm/Buying/Training/Buttons/Train/Cost/Time/Value"));
    player.Tap("UnitShopForm/Buying/Training/Buttons/Train");
    int64_t count = 0;
    // Waits until `trained` soldiers of the order are ready and returns how long the current one
    // takes. With two troopers, 2 are pending at first, so `count` becomes 2 and 2 - 2 = 0 fits
    // the first call; when one is ready, 2 - 1 = 1 fits the second. The calls must go upwards,
    // since a soldier that is finished can't be measured any more.
    const auto unitTime = [&](int64_t trained) {
        TimeSpan time;
        player.Await([&] {
            const auto user = AppModel::ReadUser();
            const auto orders = user.Troops().Factory().Orders();
            // The list is empty until the order has arrived, and again when all soldiers are
            // ready. Asking for as many soldiers as were ordered would therefore never end.
            if (orders.IsNullOrEmpty()) return false;
            const int64_t pending = orders.Sum(&TroopsOrder::PendingCount);
            // The largest number seen so far stands for the size of the order. It must be updated
            // before the comparison, or the first poll would compare with 0.
            count = std::max(count, pending);
            time = TimeOf(orders[0]->ConstructionInfo);
            return count - pending == trained && time > TimeSpan();
        });
        return time.TotalSeconds();
    };
    // The two waits run from left to right: the first trooper has to be measured before the test
    // waits for the second.
    const double first = unitTime(0), next = unitTime(1);
    EXPECT_LT(first, next);
    EXPECT_EQ(count, 2);
    EXPECT_NEAR(told, first + next, 3);  // The training of each trooper ends at a whole second.
}

TEST(PricesTest, WhoCancelsAnUpgradeGetsWhatTheQuestionTells) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        for (const auto& each : data.Sector->SectorScene->SceneObjects)
            each->ConstructionInfo->ConstructionStartTime = each->ConstructionInfo->ConstructionFinishTime = {};
        auto& buildings = data.Sector->SectorScene->SceneObjects;
        // The gate is looked up by its type later, so any other gate has to go first, or the form
        // could open for a building with another level and another price.
        buildings.RemoveAll([](const auto& each) { return each->TypeId == BuildingTypeId::BuildingIdTradeGate; });
        Build(data, BuildingTypeId::BuildingIdTradeGate, 13);
        buildings.Last()->ConstructionInfo->Level = 2;
        // The dictionary is new, so the 4 kits are the only ones the player has and the last check
        // can count on them.
        data.BlackMarketData->CountByBlackMarketPackType = Dictionary<int32_t, int32_t>::New();
        data.BlackMarketData->CountByBlackMarketPackType.Add(0, 4);
    });
    player.Enter();
    // Must be looked up after the player has entered, because it comes from the client's model and
    // not from the prepared state.
    const auto gate = Own([](const auto& user) {
        return user.Sector().GetBuildingByType(BuildingTypeId::BuildingIdTradeGate);
    });
    AppViewModel::Forms()->Open(New<BuildingInfoState>(gate));
    const std::string buttons = "BuildingInfoForm/Window/Footer/Construction/Buttons/";
    player.Tap(buttons + "Action");
    player.Tap(buttons + "Cancel");
    player.Await("AlertPopup/Box/Message");
    player.TakePicture("CancelUpgrade");
    const auto told = player.Read("AlertPopup/Box/Message");
    EXPECT_TRUE(player.Tells("AlertPopup/Box/Message", "3 upgrade kits")) << told;
    // Read while the upgrade is running, so its price is already paid and the later difference is
    // the refund alone.
    const auto before = OnServer(player)->Account->Resources;
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("BuildingInfoForm");
    const auto back = OnServer(player)->Account->Resources - before;
    // Without this a refund of nothing could pass the next check, which allows a difference of 5.
    // That check reads all digits in front of " Uran", so uranium must be the first amount in the
    // message: "1,200 Uranium" gives 1200.
    EXPECT_GT(back->Uranium, 10);
    // "Uranium" is "Uran" in German.
    EXPECT_NEAR(ToNumber(told.substr(0, told.find(" Uran"))), back->Uranium, 5) << told;
    // The player is back at the 4 kits he began with. As the question promises 3, the upgrade must
    // have left him 1, and the cancellation returns every kit it took.
    EXPECT_EQ(OnServer(player)->BlackMarketData->CountByBlackMarketPackType[0], 4);
}

}
}
