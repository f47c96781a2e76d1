/*
 * Plays whole stories on the alliance screens through a simulated player, against a server whose
 * data the tests can prepare. Each test creates its own `ScreenPlayer` and calls `Enter` to log
 * in. Data reaches the client in two ways: through the server, by `Prepare` or `server.Post`, or
 * directly, by an edit of `AppModel`. Screens are opened by taps or by the form and popup
 * managers. `Await` and `AwaitGone` let the client catch up, while `Shows` and `Tells` judge only
 * the present moment, so a check that something is absent needs a wait before it.
 */
#include <gtest/gtest.h>

#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "core/Locator.h"
#include "engine/input/TapGuard.h"
#include "engine/widgets/Selectable.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceCityCommands.h"
#include "model/alliance/AllianceCityWrapper.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceLoader.h"
#include "model/alliance/AllianceMemberRankId.h"
#include "model/alliance/AllianceMembershipData.h"
#include "model/alliance/AlliancePermissionData.h"
#include "model/alliance/AlliancePermissionWrapper.h"
#include "model/alliance/AllianceResources.h"
#include "model/alliance/AllianceTypes.h"
#include "model/alliance/AllianceUserTroopsStats.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/MembershipWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/army/Unit.h"
#include "model/map/Location.h"
#include "model/map/MapPos.h"
#include "model/map/UserNote.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserWorldData.h"
#include "model/market/BlackMarketItemId.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/BuyingWrapper.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "screens/alliance/AlliancePurchaseContexts.h"
#include "screens/forms/AllianceStates.h"
#include "screens/forms/Embassy.h"
#include "screens/forms/FeatureStates.h"
#include "screens/forms/MapStates.h"
#include "screens/forms/PlayerStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/map/AllianceCityPlacesContext.h"
#include "services/settings/LanguageHelper.h"
#include "services/text/Localized.h"
#include "support/FromNames.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

// All three units belong to the player and to the same joint attack, number 7. They differ in
// target and order: the two that count have order 5 and go to his own base or to an ally, and the
// third has order 2 and goes to the enemy.
TEST(AllianceScreensTest, LeavingReturnsOnlyTroopsThatHaveNotDepartedForAJointAttack) {
    ScreenPlayer player;
    player.Enter();
    AppViewModel::Forms()->Open(New<AllianceMembersState>(501));
    // The form is on the screen before the units exist, so a count made when the form opened would
    // miss them. The alert has to count the troops when the player asks to leave.
    player.Await("Pages/Members/Content/List/1/Player/Leave");
    // 30 troops wait at home, 40 are on their way to an ally, and 500 are on their way to the enemy.
    AppModel::EditUser().RawGameData()->WorldData->Units.AddRange(FromNames<List<Ref<Unit>>>(R"([
        {"UnitId":901,"OwnerUserId":1001,"CooperativeAttackId":7,"TargetUserId":1001,"StateInTargetSector":{},
         "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":30}}}},
        {"UnitId":902,"OwnerUserId":1001,"CooperativeAttackId":7,"TargetUserId":1002,
         "StateMovingForward":{"ArrivalTime":4102444800000},
         "TroopsPayload":{"Order":5,"Troops":{"CountByType":{"1":40}}}},
        {"UnitId":903,"OwnerUserId":1001,"CooperativeAttackId":7,"TargetUserId":1003,
         "StateMovingForward":{"ArrivalTime":4102444800000},
         "TroopsPayload":{"Order":2,"Troops":{"CountByType":{"1":500}}}}])"));
    player.Tap("Pages/Members/Content/List/1/Player/Leave");
    player.Await("AlertPopup/Box/Answers/First");
    player.TakePicture("AllianceLeave");
    player.Await("AlertPopup/Box/Answers/First");
    // The expected number is 30 + 40 = 70. If the attack that has already departed were counted
    // too, the alert would say 570.
    EXPECT_TRUE(player.Tells("AlertPopup", std::string(Localized("popups-allianceMembers-jointAttackTroops", 70))));
}

// One long story in which each part starts from the state that the previous part left behind: a
// recruit leaves his alliance, founds his own, manages it, gains a second member and hands the
// leadership over. A step that is moved or removed can therefore break steps far below it.
TEST(AllianceScreensTest, ThePlayerHelpsAndLeavesHisAllianceForOneOfHisOwn) {
    ScreenPlayer player;
    // This is the lowest level at which players can create an alliance.
    Prepare(player, [](UserGameData& data) { data.Account->Level = 10; });
    player.Enter();
    player.Tap("Buttons/Alliance");
    player.Tap("EmbassyForm/Tabs/Construction");
    player.Await("Pages/Construction/Footer/City");  // This button appears when the client has loaded the city.
    player.Tap("EmbassyForm/Tabs/Alliance");
    player.Await("Pages/Alliance/Content/Info/Ways/Members");
    player.TakePicture("Embassy");
    // The emblem would open the page that is already open.
    EXPECT_FALSE(SceneNode::Find("Alliance/Content/Info/Header/Card/Emblem")->Get<Selectable>()->IsInteractable());
    player.Tap("Info/Achievements/List/0");
    player.Await("AllianceAchievementPopup/Box/Answers/Take");
    player.TakePicture("AllianceAchievement");
    player.Tap("AllianceAchievementPopup/Box/Answers/Take");
    // The popup stays open after the reward has been taken and only loses this button. Waiting for
    // that makes sure that the reward was really taken before the popup is closed.
    player.AwaitGone("AllianceAchievementPopup/Box/Answers/Take");
    player.Tap("AllianceAchievementPopup/Box/Answers/Close");
    player.Tap("EmbassyForm/Tabs/Alliances");
    player.Await("Pages/Rating/Content/Alliances/List/0");
    player.TakePicture("EmbassyAlliances");
    player.Tap("EmbassyForm/Tabs/Requests");
    player.Await("Pages/Reinforcement/Content/Requests/List/0");
    player.TakePicture("HelpRequests");
    player.Tap("Pages/Requests/Tabs/Attack");
    player.Await("Pages/Attack/Content/Requests/List/0");
    player.TakePicture("HelpRequestsAttack");
    player.Tap("EmbassyForm/Tabs/Construction");
    player.Await("Pages/Construction/Content/List/0");
    player.TakePicture("HelpRequestsConstruction");
    player.Tap("Pages/Construction/Content/List/0/Buttons/Help");
    // Rows are numbered from 0, so row 0 disappears only when the list is empty. The request that
    // received help was the last one in it.
    player.AwaitGone("Pages/Construction/Content/List/0");
    player.Tap("EmbassyForm/Tabs/Alliance");
    player.Await("Pages/Alliance/Content/Info/Ways/Members");

    player.Tap("Pages/Alliance/Content/Info/Ways/Members");
    player.Await("Pages/Members/Content/List/0");
    player.TakePicture("AllianceMembers");
    // The player is a recruit, and can still see what each rank is allowed to do.
    player.Tap("Pages/Members/Content/List/0/Player/Menu");
    player.Tap("Pages/Members/Content/List/0/Actions/Rights");
    player.Await("RankPermissionsListForm/Window/Content/List/1");
    player.TakePicture("AllianceRightsOfRecruit");
    player.Tap("RankPermissionsListForm/Header/Back");
    // The recruit's own row is the second one, and only his own row offers to leave. Later, as the
    // leader of his own alliance, he finds the same button in row 0.
    player.Tap("Pages/Members/Content/List/1/Player/Leave");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("AllianceMembersForm");
    player.Await("Pages/Rating/Content/Alliances/List/1/Buttons/Join");  // The player can now join other alliances.
    player.Tap("Pages/Alliances/Tabs/Cities");
    player.Await("Pages/Cities/Content/List/0");
    EXPECT_FALSE(player.Shows("Pages/Cities/Content/List/0/Buttons"));  // Sending troops to a city needs an alliance.
    player.TakePicture("CitiesWithoutAlliance");
    player.Tap("EmbassyForm/Tabs/Create");
    player.Await("Pages/Create/Footer/Create");
    player.TakePicture("AllianceCreation");
    player.Type("Pages/Create/Content/Create/Alliance/Name", "Iron Fist");
    player.Type("Pages/Create/Content/Create/Alliance/Short", "IF");
    player.Tap("Pages/Create/Footer/Create");
    player.Await("PurchaseConfirmationPopup");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("Pages/Alliance/Content/Info/Header/Card/Name", "Iron Fist");
    // A new alliance has no sources of influence, so the title of their list is hidden.
    EXPECT_FALSE(player.Shows("Pages/Alliance/Content/Info/Influence/Title"));
    player.TakePicture("AllianceCreated");
    // The player is the only member, so nobody would receive a message to all ranks.
    AppViewModel::Popups()->Open(PopupType::AllianceMessageRecipientsPopup);
    player.Tap("AllianceMessageRecipientsPopup/Box/Answers/Write");
    player.Type("AllianceBroadcastMessageForm/Window/Content/Message", "Hello!");
    player.Tap("AllianceBroadcastMessageForm/Window/Footer/Send");
    // The recipients were accepted without complaint, so the check happens only when the message
    // is sent. The form stays open behind the alert and has to be closed separately.
    player.Await("AlertPopup/Box/Message", "No other member has any of these ranks.");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("AllianceBroadcastMessageForm/Header/Back");

    // The player changes the description and asks to leave, but then stays.
    player.Tap("Pages/Alliance/Content/Info/Ways/Settings");
    player.Await("AllianceSettingsForm/Window/Content/Description");
    player.Type("AllianceSettingsForm/Window/Content/Description", "We hold the west.\nJoin us!");
    player.TakePicture("AllianceDescription");
    // The path of the language field is the beginning of two others: `/Chosen` shows the current
    // choice and opens the list, and `/Choice/0` is the first language in that list.
    const std::string language = "AllianceSettingsForm/Window/Content/Language";
    EXPECT_EQ(player.Read(language), "") << "Nobody has chosen a language";
    player.Tap("AllianceSettingsForm/Window/Footer/Save");
    player.AwaitGone("AllianceSettingsForm");
    // Saving the form without touching the language must not store the first language of the list
    // as if the leader had chosen it. The model is read after the form has gone, when the saving
    // is over.
    EXPECT_EQ(AppModel::ReadUser().Alliance().Membership().Language(), Language::None);
    player.Tap("Pages/Alliance/Content/Info/Ways/Settings");
    player.Tap(language + "/Chosen");
    player.Tap(language + "/Choice/0");
    player.Await(language + "/Chosen/Caption", "English");
    player.Tap("AllianceSettingsForm/Window/Footer/Save");
    player.AwaitGone("AllianceSettingsForm");
    EXPECT_EQ(AppModel::ReadUser().Alliance().Membership().Language(), Language::English);
    player.Tap("Pages/Alliance/Content/Info/Ways/About");
    // The line break has to survive the way from the input field through the saved settings to the
    // page that other players read.
    player.Await("AllianceInfoForm/Window/Content/About/Description", "We hold the west.\nJoin us!");
    player.Tap("AllianceInfoForm/Header/Back");
    player.Tap("Pages/Alliance/Content/Info/Ways/Statistics");
    player.Await("AllianceStatiscticsForm/Window/Content/List/0");
    player.TakePicture("AllianceOwnStatistics");
    player.Tap("AllianceStatiscticsForm/Header/Back");
    player.Tap("Pages/Alliance/Content/Info/Ways/Members");
    player.Tap("Pages/Members/Content/List/0/Player/Leave");
    player.Tap("AlertPopup/Box/Answers/First");
    // The leader is the only member, so his leaving starts to dissolve the alliance instead of
    // removing him at once. Meanwhile his button for leaving is replaced by a box with a way to
    // cancel, and cancelling brings the button back.
    player.AwaitGone("Pages/Members/Content/List/0/Player/Leave");
    player.TakePicture("AllianceDissolving");
    player.Tap("Pages/Members/Content/Deletion/Cancel");
    player.Await("Pages/Members/Content/List/0/Player/Leave");
    player.Tap("AllianceMembersForm/Header/Back");

    // The leader decides what the deputies may do.
    player.Tap("Pages/Alliance/Content/Info/Ways/Settings");
    player.Tap("AllianceSettingsForm/Window/Content/Ways/Rights");
    player.Await("RankPermissionsListForm/Window/Content/List/1");
    player.Tap("List/1/Rank/Info");
    player.Await("ItemDescriptionPopup/Box/Text", "The deputy leads the alliance when the leader is away.");
    player.TakePicture("RankDescription");
    player.Tap("ItemDescriptionPopup/Box");
    player.AwaitGone("ItemDescriptionPopup");
    player.Tap("RankPermissionsListForm/Window/Content/List/1/Rank");
    // Counts how many of three rights the deputies have, from 0 to 3. It reads the user again at
    // each call, so it can serve as a condition for `Await` and sees changes that arrive between
    // two frames.
    const auto countRights = [] {
        using enum AlliancePermissionType;
        const auto user = AppModel::ReadUser();
        return std::ranges::count_if(std::initializer_list{Statistics, Antigen, ChatModerator}, [&](auto right) {
            return user.Alliance().Permissions().HasPermission(AllianceMemberRankId::Deputy, right);
        });
    };
    // The starting point has to be known, because a tap switches a right over. If one of the
    // rights were missing at first, a tap would grant it and the count could never reach 0 below.
    EXPECT_EQ(countRights(), 3);
    // The player taps faster than the server answers.
    for (const char* right : {"0", "1", "2"})
        player.Tap(std::string("RankPermissionsListForm/Window/Content/List/1/Rights/") + right);
    // Each tap takes away one right, so the count goes from 3 to 0. If the answer to the first tap
    // overwrote the two later changes with older data, some rights would come back and the wait
    // would fail.
    player.Await([&] { return countRights() == 0; });

    // When the alliance has further members, its city can be placed on the map.
    player.server.Post("alliance", NamesToJson(R"({"CreationTime":1700000000000})", *TypeOf<AllianceGameData>));
    // Asks for the alliance now, so that the test doesn't have to wait for the next regular
    // refresh.
    AllianceLoader::Update();
    Service<MainSceneManager>()->OpenMap();
    AppViewModel::Forms()->Close();
    player.Await(
        [] { return AppModel::ReadUser().Alliance().CreationTime() == DateTime::FromUnixMilliseconds(1700000000000); });
    // The tools of the map have to be there before the next check. Otherwise the button for the
    // city would be missing merely because no tools are shown yet.
    player.Await("Tools/Ways/GoTo");
    EXPECT_FALSE(player.Shows("Tools/City/Places"));
    player.server.Post(
        "alliance",
        NamesToJson(
            R"({"MembershipData":{
                    "MembersLimit":20,"NewMembersEnabled":1,
                    "Members":[{"UserId":1001,"RankId":10},{"UserId":1009,"RankId":80}]}})",
            *TypeOf<AllianceGameData>));
    // The alliance now has a second member, user 1009, besides the player. This is what makes the
    // button for placing the city appear.
    AllianceLoader::Update();
    player.Tap("Tools/City/Places");
    player.Tap("Tools/City/Nearest");
    const auto& transfer = Service<MainSceneManager>()->Context()->GlobalMap->CityPlaces->Transfer;
    player.Await([&] { return transfer->CanBuild.Value(); });
    // The city can't be placed on the base of a player.
    const auto base = New<UserNote>();
    base->Id = 77;
    // The city could be built at this position a moment ago. Putting the base exactly here makes
    // sure that a place which was free has to be refused now.
    const MapPosStruct taken = MainSceneManager::Map().CurrentPosition;
    base->MapPos = New<MapPos>(taken.X, taken.Y);
    base->MapStateId = MapStateId::Active;
    AppModel::UserNotes().Update(List<Ref<UserNote>>{base});
    player.Tap("Tools/City/Nearest");
    // Both conditions are needed. `CanBuild` may still be true from the earlier search, so alone
    // it could end the wait before the map has moved. The new position alone wouldn't prove that
    // the city fits there.
    player.Await([&] { return MainSceneManager::Map().CurrentPosition.Value() != taken && transfer->CanBuild; });

    // A leader who dissolves the alliance can still make somebody else the leader.
    AppViewModel::Forms()->Open(New<AllianceMembersState>(*AppModel::ReadUser().Alliance().UserAllianceId()));
    // This time there is a second member, but leaving still starts the dissolution, because the
    // alliance would lose its leader.
    player.Tap("Pages/Members/Content/List/0/Player/Leave");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("Pages/Members/Content/Deletion/Cancel");
    player.Tap("Pages/Members/Content/List/1/Player/Menu");
    player.Tap("Pages/Members/Content/List/1/Actions/Promote");
    player.Tap("ChangeRankPopup/Box/Ranks/0");
    player.Tap("ChangeRankPopup/Box/Answers/Ok");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("ChangeRankPopup");
    // Handing over the leadership also ends the dissolution, so the whole box disappears and not
    // only its button.
    player.AwaitGone("Pages/Members/Content/Deletion");
    player.TakePicture("AllianceHandedOver");
    // The new leader takes the top row, so the player's own row moves from 0 to 1. As an ordinary
    // member he can leave again.
    player.Await("Pages/Members/Content/List/1/Player/Leave");
}

// The player meets the same warning twice. First he goes to his stores, which must leave the
// reward unclaimed, and then he accepts the loss, which must claim it.
TEST(AllianceScreensTest, ARewardForActivityWaitsUntilThereIsRoomForIt) {
    // The minus switches a setting off, as it does for the activity rewards in another test.
    // Without this setting the limit for incoming resources applies, so a reward can be too large
    // for the stores.
    ScreenPlayer player({"-resources_incoming_limit_disabled"});
    player.server.Post("give", R"({"Money": 9000000})");
    player.Enter();
    // The limit is empty until the client has worked it out. The warning depends on it, so the
    // reward must not be claimed earlier.
    player.Await([] { return AppModel::ReadUser().Resources().ResourcesLimit != Resources::Empty(); });
    player.Tap("Buttons/Alliance");
    player.Tap("Pages/Alliance/Footer/Claim");
    player.Tap("AllianceActivityRewardPopup/Box/Ok");
    player.Await("CapacityAlertPopup/Box/Lost/Money");
    // The text stops after the first digit of the minutes, so that 11h 58 and 11h 56 both match.
    // The time that the taps before this take can't make the check fail.
    EXPECT_TRUE(ScreenPlayer::Tells("CapacityAlertPopup/Box/Expires", "11h 5")) << "The reward expires at midnight.";
    player.TakePicture("CapacityAlertUntilMidnight");
    player.Tap("CapacityAlertPopup/Box/Answers/Stores");
    player.Await("BuildingInfoForm/Header/Back");
    player.Tap("BuildingInfoForm/Header/Back");
    // The button is still there, which shows that the visit to the stores hasn't used up the
    // reward.
    player.Tap("Pages/Alliance/Footer/Claim");
    player.Await("AllianceActivityRewardPopup/Box/Ok");
    ScreenPlayer::PressBack();  // The back key claims the reward too.
    player.Tap("CapacityAlertPopup/Box/Answers/Ok");
    // The button goes away only now, after the player has accepted that a part of the reward is
    // lost.
    player.AwaitGone("Pages/Alliance/Footer/Claim");
}

// Puts one rich alliance straight into the client and then visits the screens that need it: city,
// missions, rights, messages, effects and joint attacks. The server doesn't know this state, so
// the visits rely on the client keeping it.
TEST(AllianceScreensTest, ALeaderLooksAfterTheCityTheRightsAndTheMission) {
    ScreenPlayer player;
    player.Enter();
    {
        // The user is being edited only within these braces, so the edit is over before the first
        // form opens and reads the model.
        auto user = AppModel::EditUser();
        auto& alliance = user.Alliance();
        // The player's own rank is stored apart from the list of members. Both have to agree: here
        // he becomes the leader, and in the list below user 1001 has the rank 10.
        alliance.SetUserRankId(AllianceMemberRankId::Leader);
        // `SOON` isn't valid JSON, so `Dated` has to put a time in its place before the text is
        // parsed. Some numbers belong together: the mission's value of 900 is the sum of the
        // shares 600 and 300, and each tournament id among the effects also occurs in
        // `PrototypeIds`.
        const auto changed = FromNames<Alliance>(
            ScreenPlayer::Dated(R"({"Id":501,"Name":"Northern Watch","RatingLevelPos":12,
                "GameData":{
                    "AppearanceData":{"ShortName":"NW","ExtendedDescription":"We hold the north."},
                    "MembershipData":{
                        "MembersLimit":20,
                        "Members":[
                            {"UserId":1001,"RankId":10},{"UserId":1002,"RankId":20},{"UserId":1004,"RankId":90}]},
                    "AllianceCityData":{
                        "AllianceCityId":9,"Resources":{"Cash":1200,"TechPoints":130},
                        "ResourcesHistory":{"Items":[
                            {"Resources":{"Cash":1200},"Time":1767225600000,"ResourcesBuy":{"UserId":1002}}]}},
                    "TacticsData":{
                        "PrototypeIds":[1],
                        "EffectsBonuses":[
                            {"TournamentPrototypeId":1,"ExpirationDate":SOON,"BuffsCount":3,"DebuffsCount":2,
                             "League":1}],
                        "ActiveEffects":[
                            {"TypeId":2,"TournamentPrototypeId":1,"FromTime":1767225600000,"ToTime":SOON}]},
                    "MissionData":{"Missions":[
                        {"Id":3,"MissionState":5,"StatsType":1,"GroupId":0,"DateTo":SOON,"LastCompletedStep":1,
                         "Value":900,"ValueByUser":{"1001":600,"1002":300}}]},
                    "CooperativeAttackData":{"Attacks":[
                        {"InitiatorUserId":1002,"AttackId":1,"TargetSectorId":-7001,"DepartureTime":SOON,
                         "Slots":[{"OpenerId":1002,"UserId":1002}],"MaxConsumption":5000}]}}})"));
        // The client has the newest revision, so the server doesn't replace this state.
        changed->GameData->Revision = alliance.Revision();
        alliance.Initialize(changed);
        // The alliance holds only the id of its city, and the city itself comes separately as a
        // location. Both ids have to be 9. This follows `Initialize`, which replaces the state of
        // the alliance.
        alliance.City().UpdateCity(FromNames<Location>(
            R"({"Id":9,
                "GameData":{
                    "Name":"Northgate",
                    "AllianceCityData":{
                        "Level":2,"HighestLevel":2,
                        "TechnologyData":{"Technologies":[{"TypeId":7,"ConstructionObjInfo":{"Level":2}}]}}}})"));
        // The state above has no figures about troops, so each of the three members gets the same
        // ones: 120 units with a power of 4800. This has to follow `Initialize`, because it fills
        // in the members that came with the new state.
        for (const auto& member : alliance.Membership().Members())
            member->UserTroopsStats =
                FromNames<AllianceUserTroopsStats>(R"({"AttackPowerByGroup":{"0":{"Count":120,"Power":4800}}})");
        // Comes last, so that what can be bought for the city is worked out from the new city and
        // its technologies.
        user.Buying().UpdateCityBuyables();
    }
    // Opens a form, waits for a node and takes a picture. The node must be one that the previous
    // screen doesn't show. Otherwise the wait would end at once, and the picture could show the
    // old screen.
    const auto look = [&](FormType form, const char* node, const char* picture, const Ref<Object>& state = nullptr) {
        AppViewModel::Forms()->Open(form, state);
        player.Await(node);
        player.TakePicture(picture);
    };
    look(FormType::AllianceCityInfoForm, "NextLevel/List/0", "AllianceCity");
    player.Tap("AllianceCityInfoForm/Tabs/Technologies");
    // The technology and the city both have level 2. The next level of the technology would be 3,
    // which is higher than the city, so the screen names level 3 as the condition.
    player.Await("Pages/Technologies/Content/List/0/NextLevel/Idle",
                 "The next level only takes effect once your city reaches level 3.");
    player.TakePicture("AllianceCityTechnologies");
    player.Tap("AllianceCityInfoForm/Tabs/History");
    player.Await("Pages/History/Content/List/0");
    player.TakePicture("AllianceCityHistory");
    look(FormType::AllianceMissionForm, "Steps/2", "AllianceMission", New<AllianceMissionFormState>(3));
    player.Tap("StepChests/0");
    player.Await("ChestRewardPopup/Box/Rewards/0");
    player.TakePicture("AllianceMissionChest");
    AppViewModel::Popups()->Close(PopupType::ChestRewardPopup);
    player.AwaitGone("ChestRewardPopup");
    player.Tap("AllianceMissionForm/Tabs/Ratings");
    player.Await("Pages/Ratings/Content/List/0");
    player.TakePicture("AllianceMissionRatings");
    look(FormType::AllianceSettingsForm, "AllianceSettingsForm/Window/Content/Ways/Rights", "AllianceSettings");
    player.Tap("AllianceSettingsForm/Window/Content/Ways/Rights");
    player.Await("RankPermissionsListForm/Window/Content/List/1");
    player.Tap("RankPermissionsListForm/Window/Content/List/1/Rank");
    player.TakePicture("AllianceRights");
    // The popup is opened directly, on top of the form for the rights. It starts with ranks
    // already chosen, so a tap on a rank removes it from the recipients.
    AppViewModel::Popups()->Open(PopupType::AllianceMessageRecipientsPopup);
    // Deputies always get the message, so this tap has no effect.
    player.Tap("AllianceMessageRecipientsPopup/Box/Ranks/0");
    player.Tap("AllianceMessageRecipientsPopup/Box/Ranks/9");
    player.TakePicture("AllianceRecipients");
    player.Tap("AllianceMessageRecipientsPopup/Box/Answers/Write");
    // The list still begins with the deputies, although their rank was tapped. This proves that
    // the tap had no effect.
    player.Await([&] {
        return player.Tells("AllianceBroadcastMessageForm/Window/Content/To", "Deputy, Treasurer, Elite, Diplomat");
    });
    player.TakePicture("AllianceBroadcast");
    // Rows are numbered from 0, so row 2 stands for the third of the three members, and the list
    // is complete.
    look(FormType::AllianceStatiscticsForm, "AllianceStatiscticsForm/Window/Content/List/2", "AllianceStatistics");
    look(FormType::AllianceEmittersForm, "AllianceEmittersForm/Window/Content/Rights", "AllianceTowers",
         New<AllianceFormState>(501));
    look(FormType::AllianceActivityRewardForm, "AllianceActivityRewardForm/Window/Content/List/1", "AllianceActivity");
    look(FormType::AllianceEffectsForm, "AllianceEffectsForm/Window/Content/List/1", "AllianceEffects",
         New<AllianceFormState>(501));
    player.Tap("AllianceEffectsForm/Window/Content/List/1/More");
    player.Await("AllianceEffectsForm/Window/Footer/Apply");
    player.TakePicture("AllianceEffects");
    AppViewModel::Forms()->Open(FormType::EmbassyForm, FormNavigation::OpenTab(EmbassyTab::AllianceInfo));
    player.Await("Info/Ways/Effects");
    player.TakePicture("AllianceHeader");
    player.Tap("Info/Ways/Effects");
    player.Await("ClanBonusesForm/Window/Content/Order");
    Embassy::Open(EmbassyTab::JointAttacks);
    player.Await("EmbassyForm/Pages/Attacks/Content/List/0");
    player.TakePicture("JointAttacks");
    look(FormType::TowerTroopsPermissionsForm, "TowerTroopsPermissionsForm/Window/Content/List/1",
         "AllianceTowerRights");
    // The player opens the profile of a member before saving the changes.
    const std::string member = "TowerTroopsPermissionsForm/Window/Content/List/1";
    // The test remembers the mark instead of expecting a certain one. It only has to be the
    // opposite after the tap, whatever the right was before.
    const bool isPermitted = player.Shows(member + "/Check/Mark");
    player.Tap(member);
    AppViewModel::Forms()->Open(FormType::AllianceStatiscticsForm);
    // Going back shows the form for the rights again. The change wasn't saved, so it survives only
    // if it is kept while another form covers this one.
    player.Tap("AllianceStatiscticsForm/Header/Back");
    player.Await(member);
    EXPECT_NE(player.Shows(member + "/Check/Mark"), isPermitted);
    // Does for popups what `look` does for forms, but also closes the popup and waits until the
    // node has gone. The node must therefore belong to the popup itself, or the last wait would
    // never end.
    const auto lookAt = [&](PopupType popup, const char* node, const char* picture, const Ref<Object>& state) {
        AppViewModel::Popups()->Open(popup, state);
        player.Await(node);
        player.TakePicture(picture);
        AppViewModel::Popups()->Close(popup);
        player.AwaitGone(node);
    };
    lookAt(PopupType::ChangeRankPopup, "ChangeRankPopup", "ChangeRank",
           New<ChangeRankState>(1002, AllianceMemberRankId::Deputy));
    lookAt(PopupType::ResourcesAllianceHelpPopup, "ResourcesAllianceHelpPopup", "AskForResources",
           New<AllianceHelpPopupState>(AllianceHelpRequestTypeId::Resources, std::nullopt));
    lookAt(PopupType::AttackAllianceHelpPopup, "AttackAllianceHelpPopup", "AskForAttack",
           New<AllianceHelpPopupState>(AllianceHelpRequestTypeId::AttackSector, 1003));
    lookAt(PopupType::PurchaseAllianceCashPopup, "PurchaseAllianceCashPopup", "AllianceCash",
           New<PurchaseAllianceCashState>(true));
    lookAt(PopupType::PurchaseAllianceTechnologyPointsPopup, "PurchaseAllianceTechnologyPointsPopup",
           "TechnologyPoints", New<PurchaseTechnologyPointsState>(7));
    lookAt(PopupType::ChangeAllianceCityNamePopup, "ChangeAllianceCityNamePopup", "AllianceCityName", nullptr);
    look(FormType::AllianceCityInfoForm, "AllianceCityInfoForm/Pages/Info/Content/Buttons/Move", "AllianceCity");
    auto& map = *Service<MainSceneManager>()->Context()->GlobalMap;
    // Starts the tool for moving the player's base, so that it is already in use when the tool for
    // the city is asked for. Only one of them may be shown on the map.
    map.SectorTransfer->ShowTeleport();
    player.Tap("AllianceCityInfoForm/Pages/Info/Content/Buttons/Move");
    player.Await("Tools/City/Nearest");
    EXPECT_FALSE(player.Shows("Tools/Sector/Apply")) << "The tool for moving the base must close";
    map.CurrentPosition.Set(MapPosStruct(130, 91));
    // Whether the city fits is worked out after the map has moved, so the test waits for the
    // result before it chooses the place.
    player.Await([&] { return map.CityPlaces->Transfer->CanBuild.Value(); });
    player.TakePicture("AllianceCityPlaces");
    player.Tap("Tools/City/Here");
    player.Await("GlobalMapAllianceCityPlacePopup/Box/Buttons/Choose");
    player.TakePicture("AllianceCityPlace");
    player.Tap("GlobalMapAllianceCityPlacePopup/Box/Buttons/Choose");
    player.Await("AllianceCityTeleportPopup/Box/Answers/Move");
    player.TakePicture("AllianceCityMove");
    // Moving the city needs an item.
    player.Tap("AllianceCityTeleportPopup/Box/Answers/Move");
    // The player owns no item for moving a city, so the attempt ends in this popup and the city
    // stays where it is. The next test gives him one and succeeds.
    player.Await("TeleportationUnavailablePopup/Box/Cancel");
}

// Moves the city by the command alone, without the map. The player needs three things for this:
// the rank of the leader, an item for the move and a city that the client has already loaded.
TEST(AllianceScreensTest, MembersLearnThatTheirCityHasMoved) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // This has to be a reference. `GetOrAdd` may return an empty entry, and the new box is
        // assigned to it. With a copy, the box would never get into the player's data.
        auto& box =
            data.BlackMarketData->BoxesItems.GetOrAdd(static_cast<int32_t>(BlackMarketItemId::AllianceCityTeleport));
        // A box that already exists is kept, and only its count is set. Either way the player ends
        // up with exactly one item.
        if (!box) box = New<BmiBox>();
        box->Count = 1;
        data.AllianceData->RankId = AllianceMemberRankId::Leader;
    });
    player.Enter();
    // The city arrives with the alliance some time after the login. Before that, there would be
    // nothing to move.
    player.Await([] { return AppModel::ReadUser().Alliance().City().HasAllianceCity(); });
    New<TeleportCityCmd>(New<MapPos>(130, 91))->Execute();
    player.Await([] {
        return ScreenPlayer::Shows("TopNotificationPopup/Banner/Line/Text", "Your alliance city has been moved");
    });
    // The notification alone doesn't prove that the client knows the new place, so the position in
    // the model is checked too.
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().MapPos(), MapPosStruct(130, 91));
}

// Shows players whom the client knows only by their ids, and gives it their names later. Users
// 1701, 1702 and 1703 are a member, an applicant and an invited player, so that each of the three
// lists has to update a row it already shows.
TEST(AllianceScreensTest, NewPlayersAreNamedOnceTheyAreKnownAndWonChestsOpen) {
    ScreenPlayer player;
    player.Enter();
    // Called twice with the same data. The first call brings in the new players, and the second
    // acts like a regular refresh that changes nothing.
    const auto join = [] {
        AppModel::EditUser().Alliance().Initialize(FromNames<Alliance>(R"({"Id":501,
            "GameData":{
                "MembershipData":{
                    "Members":[{"UserId":1001,"RankId":10},{"UserId":1701,"RankId":80}],
                    "RequestsReceived":[{"UserId":1702}],"InvitationsSent":[{"UserId":1703,"InviterUserId":1001}]},
                "MissionData":{"Missions":[
                    {"Id":3,"MissionState":9,"StatsType":1,"LastCompletedStep":1,"Value":900}]}}})"));
    };
    // Plays the part of the server's answer about one player. The id of the note has to equal the
    // user id in the alliance, because this is how the name finds its row.
    const auto tell = [](const char* note) {
        AppModel::UserNotes().Update(List{FromNames<UserNote>(note)});
    };
    // The server doesn't know the new players, so its answers must come later.
    player.SetLatency(TimeSpan::FromMinutes(10));
    join();
    AppViewModel::Forms()->Open(New<AllianceMembersState>(501));
    // The row has to appear although the name isn't known yet. Only then does the test supply the
    // name.
    player.Await("Pages/Members/Content/List/1");
    tell(R"({"Id":1701,"SectorName":"Newcomer","Level":7})");
    player.Await([&] { return player.Tells("Pages/Members/Content/List/1", "Newcomer"); });
    player.Tap("Pages/Members/Content/List/1/Player/Menu");
    player.Await("Pages/Members/Content/List/1/Actions");
    join();
    // Gives the list time to react to the refresh. Without these frames, the check below would
    // look at the menu before the list could have closed it.
    ScreenPlayer::PlayFrames(10);
    EXPECT_TRUE(player.Shows("Pages/Members/Content/List/1/Actions"));  // an open menu stays open
    player.Tap("AllianceMembersForm/Tabs/Requests");
    player.Await("Pages/Requests/Content/List/0");
    tell(R"({"Id":1702,"SectorName":"Applicant","Level":9})");
    player.Await([&] { return player.Tells("Pages/Requests/Content/List/0", "Applicant"); });
    player.TakePicture("AllianceApplicant");
    player.Tap("AllianceMembersForm/Tabs/Invited");
    player.Await("Pages/Invited/Content/List/0");
    tell(R"({"Id":1703,"SectorName":"Guest","Level":8})");
    player.Await([&] { return player.Tells("Pages/Invited/Content/List/0", "Guest"); });

    // The mission is finished, so the player finds its rewards in chests.
    AppViewModel::Forms()->Open(New<AllianceMissionFormState>(3));
    player.Await("AllianceMissionForm/Pages/Info/Footer/Chests");
    player.TakePicture("AllianceMissionEnd");
    player.Tap("AllianceMissionForm/Pages/Info/Footer/Chests");
    player.Await("MyItemsForm");
    player.Tap("MyItemsForm/Header/Back");
    player.AwaitGone("MyItemsForm");
    // The mission form closed when it led the player to his items, so going back from them doesn't
    // return to it.
    EXPECT_FALSE(player.Shows("AllianceMissionForm"));
    // When the player has opened all chests, the button disappears.
    AppModel::EditUser().RawGameData()->BlackMarketData->BoxesItems.Clear();
    AppViewModel::Forms()->Open(New<AllianceMissionFormState>(3));
    // Right after opening, no part of the form exists, and the check below would pass for the
    // wrong reason. The steps show that the page is complete. The mission is as finished as
    // before, so the missing button depends on the chests alone.
    player.Await("AllianceMissionForm/Pages/Info/Content/Steps/0");
    EXPECT_FALSE(player.Shows("AllianceMissionForm/Pages/Info/Footer/Chests"));
}

// The search runs on the server. The list therefore goes through three states, and the test waits
// for each of them: the full rating, an empty list and the result.
TEST(AllianceScreensTest, ThePlayerFindsAnAllianceByItsName) {
    ScreenPlayer player;
    player.Enter();
    Embassy::Open(EmbassyTab::Alliances);
    player.Await("Pages/Rating/Content/Alliances/List/1");
    // Written in lower case on purpose for a name with a capital letter, so the search must not
    // distinguish between them.
    player.Type("Pages/Rating/Content/Alliances/Search/Name", "desert");
    ScreenPlayer::PressEnter();
    player.AwaitGone("Pages/Rating/Content/Alliances/List/1");
    player.Await("Pages/Rating/Content/Alliances/List/0");  // The list is empty until the server has answered.
    player.Await([&] { return player.Tells("Pages/Rating/Content/Alliances/List/0", "Desert Foxes"); });
}

// The player leaves his alliance and lets the server pick a new one. Any alliance will do, so the
// last step waits for a name without saying which.
TEST(AllianceScreensTest, TheServerChoosesAnAllianceForThePlayer) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Alliance");
    player.Tap("Pages/Alliance/Content/Info/Ways/Members");
    // Brings the player to his own row, which the test then finds at index 0. Without this button,
    // the recruit's row was the second one in an earlier test.
    player.Tap("Pages/Members/Footer/Me");
    player.Tap("Pages/Members/Content/List/0/Player/Leave");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("EmbassyForm/Tabs/Alliances");
    player.Tap("Pages/Alliances/Tabs/Join");
    player.Tap("Pages/Join/Footer/Random");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Await("Pages/Alliance/Content/Info/Header/Card/Name");
}

// Follows four requests until none is left. One is accepted and one declined, which leaves two for
// the button that declines all. The list shrinks from 4 rows to 3, then to 2 and then to 0.
TEST(AllianceScreensTest, ALeaderDecidesWhoJoins) {
    // Switch off the rewards for activity, because they would hide the dot for requests.
    ScreenPlayer player({"-alliance_activity_settings"});
    // The rank and the requests are sent to the server before the login, so that the client finds
    // them when it first loads the alliance.
    player.server.Post("rank", R"({"RankId":"Leader"})");
    player.server.Post(
        "alliance",
        NamesToJson(
            R"({"MembershipData":{
                    "MembersLimit":20,"NewMembersEnabled":1,"Members":[{"UserId":1001,"RankId":10}],
                    "RequestsReceived":[{"UserId":1006},{"UserId":1007},{"UserId":1008},{"UserId":1009}]}})",
            *TypeOf<AllianceGameData>));
    player.Enter();
    player.Await("Buttons/Alliance/Requests/Candidates");
    player.Tap("Buttons/Alliance");
    player.Await("Pages/Alliance/Content/Info/Ways/Members/Count/Value", "4");
    player.Tap("Pages/Alliance/Content/Info/Ways/Members");
    // The same four requests are counted in two places, on the way to the members and on the tab,
    // and both counts have to agree.
    player.Await("AllianceMembersForm/Tabs/Requests/Count/Value", "4");
    player.Tap("AllianceMembersForm/Tabs/Requests");
    player.Tap("Pages/Requests/Content/List/0/Buttons/Accept");
    // With three requests left, the rows are 0 to 2, so row 3 has to go. In the same way, row 2
    // goes after the next decision.
    player.AwaitGone("Pages/Requests/Content/List/3");
    player.Tap("Pages/Requests/Content/List/0/Buttons/Decline");
    player.AwaitGone("Pages/Requests/Content/List/2");
    // This is half a second at 30 frames per second. By then the next request has moved up under
    // the player's finger, and the button there must still ignore a tap.
    ScreenPlayer::PlayFrames(15);
    EXPECT_TRUE(TapGuard::Ignores(ScreenPlayer::PlaceOf("Pages/Requests/Content/List/0/Buttons/Decline")))
        << "A repeated tap would also decline the next player";
    player.Tap("Pages/Requests/Footer/DeclineAll");
    player.Tap("AlertPopup/Box/Answers/First");
    player.AwaitGone("Pages/Requests/Content/List/0");
    // With no requests left, the count is hidden rather than shown as 0.
    player.AwaitGone("AllianceMembersForm/Tabs/Requests/Count");
    player.Tap("AllianceMembersForm/Tabs/Members");
    player.Await("Pages/Members/Content/List/1");  // the leader and the accepted player
    // The player and the one accepted request make two members, in rows 0 and 1. A third row would
    // mean that a declined player had joined as well.
    EXPECT_FALSE(player.Shows("Pages/Members/Content/List/2"));
}

// The prize consists of two effects that help and one that harms. Row 0 is the player's own
// alliance and can only be helped, and row 1 is another one and can only be harmed.
TEST(AllianceScreensTest, WhatTheAllianceWonHelpsItAndHarmsOthers) {
    ScreenPlayer player;
    player.server.Post(
        "alliance",
        NamesToJson(
            ScreenPlayer::Dated(
                R"({"PermissionData":{"PermissionByRank":{"80":32}},
                    "TacticsData":{
                        "PrototypeIds":[200003],
                        "EffectsBonuses":[
                            {"TournamentPrototypeId":200003,"ExpirationDate":SOON,"BuffsCount":2,"DebuffsCount":1,
                             "League":1}]}})"),
            *TypeOf<AllianceGameData>));
    player.Enter();
    Embassy::Open(EmbassyTab::AllianceInfo);
    player.Tap("Info/Ways/Effects");
    const std::string list = "ClanBonusesForm/Window/Content/List/";
    // Uses the first effect on the alliance in the given row. The taps are the same for a friend
    // and for a rival, because the form itself offers the kind of effect that suits the alliance.
    const auto apply = [&](const std::string& alliance) {
        player.Tap(list + alliance + "/Card/Edit");
        player.Tap("AllianceEffectsForm/Window/Content/List/0/More");
        player.Tap("AllianceEffectsForm/Window/Footer/Apply");
        player.Tap("AlertPopup/Box/Answers/First");
    };
    apply("0");
    // The first figure counts the effects that help and the second those that harm. A dash stands
    // for none.
    player.Await(list + "0/Card/Effects", "▲ 1   ▼ -");
    apply("1");
    player.Await(list + "1/Card/Effects", "▲ -   ▼ 1");
    player.TakePicture("AllianceBonuses");

    // After a visit to a search result, the results are still shown.
    player.Type("ClanBonusesForm/Window/Content/Search/Name", "Watch");
    player.Tap("ClanBonusesForm/Window/Content/Search/Find");
    player.AwaitGone(list + "1");
    player.Tap(list + "0/Card/Edit");
    player.Tap("AllianceEffectsForm/Header/Back");
    // The list has to be back on the screen before the next check. If the search had been
    // forgotten, row 1 would have returned with it.
    player.Await(list + "0");
    EXPECT_FALSE(player.Shows(list + "1"));
}

// Founds a city and raises its level, and checks that the client knows the results at once. The
// cash of 6000 is chosen so that it pays for one upgrade and leaves an amount that is easy to
// recognize.
TEST(AllianceScreensTest, TheAlliancesCityGrowsWhenItsMembersSaySo) {
    ScreenPlayer player;
    player.server.Post(
        "alliance",
        NamesToJson(
            R"({"PermissionData":{"PermissionByRank":{"80":2047}},"CreationTime":1700000000000,
                "AllianceCityData":{"Resources":{"Cash":6000,"TechPoints":5000}}})",
            *TypeOf<AllianceGameData>));
    player.Enter();
    const auto place = New<MapPos>();
    place->X = 123;
    place->Y = 80;
    New<CreateAllianceCityCmd>(place)->Execute();
    // The embassy and the form of the city are opened only after the client knows the new city,
    // because they show what belongs to it.
    player.Await([] { return AppModel::ReadUser().Alliance().City().HasAllianceCity(); });
    Embassy::Open(EmbassyTab::AllianceInfo);
    // Without the city the influence would be 12,631. The new city adds its 10 before the alliance
    // is loaded again.
    player.Await("Info/Header/Figures/Influence/Value", "12,641");  // The new city adds 10.
    AppViewModel::Forms()->Open(FormType::AllianceCityInfoForm);
    player.Tap("AllianceCityInfoForm/Pages/Info/Footer/Upgrade");
    player.Await("AllianceCityInfoForm/Pages/Info/Footer/Boost");
    ScreenPlayer::PlayFrames(60);  // Two seconds. The client refreshes the alliance much later.
    // The city had 6000, and 5000 have been spent. No regular refresh can have brought the new
    // amount yet, so the client must have taken it from the upgrade itself.
    EXPECT_EQ(AppModel::ReadUser().Alliance().City().Resources()->Cash, 1000);
    player.Tap("AllianceCityInfoForm/Pages/Info/Content/Buttons/MoreCash");
    // The running upgrade is already paid.
    player.Await("AlertPopup/Box/Message", "Your alliance has enough cash for the next level.");
    player.Tap("AlertPopup/Box/Answers/First");
    player.Tap("AllianceCityInfoForm/Tabs/Technologies");
    player.Tap("Pages/Technologies/Content/List/0/NextLevel/Upgrade");
    // Only one technology can be researched at a time.
    player.Tap("Pages/Technologies/Content/List/1/NextLevel/Upgrade");
    player.Await("ConstructionAvailabilityPopup");
    player.PressBack();
    // The research of the first technology is running, so its button goes away. The refused
    // attempt with the second one hasn't disturbed it.
    player.AwaitGone("Pages/Technologies/Content/List/0/NextLevel/Upgrade");

    // The player can move the city even if the map was never opened before.
    player.Tap("AllianceCityInfoForm/Tabs/Info");
    player.Tap("AllianceCityInfoForm/Pages/Info/Content/Buttons/Move");
    player.Await("Tools/City/Nearest");
    // The map is being opened for the first time, and what happens during its first frames must
    // not close the tool again. One look right after the wait wouldn't notice that.
    ScreenPlayer::PlayFrames(10);
    EXPECT_TRUE(ScreenPlayer::Shows("Tools/City/Nearest"));
}

// Goes through the ways into an alliance: an invitation that can't be accepted yet, one that is
// declined, one that is accepted, and finally a request that the other side has to accept.
TEST(AllianceScreensTest, WhoIsInvitedChoosesOrAsksAnotherAlliance) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // Builds an invitation that is as old as the player's data itself, so it is fresh when the
        // player logs in.
        const auto invite = [&](int64_t allianceId, int64_t inviterId) {
            const auto invitation = New<UserAllianceInvitation>();
            invitation->AllianceId = allianceId;
            invitation->InviterUserId = inviterId;
            invitation->Date = data.NormalizationTime;
            return invitation;
        };
        // The order matters. Alliance 502 is in the first row and is declined, and then 504 moves
        // up into its place, which the test recognizes by its name.
        data.AllianceData->Invitations = List{invite(502, 1003), invite(504, 1008)};
    });
    player.Enter();
    // Leaves the current alliance and ends on the tab with all alliances. It expects the page of
    // the player's own alliance to be open, which is why the embassy is opened before the first
    // call.
    const auto leave = [&] {
        player.Tap("Pages/Alliance/Content/Info/Ways/Members");
        player.Tap("Pages/Members/Footer/Me");
        player.Tap("Pages/Members/Content/List/0/Player/Leave");
        player.Tap("AlertPopup/Box/Answers/First");
        player.Tap("EmbassyForm/Tabs/Alliances");
    };
    // A member of another alliance can't accept the invitation.
    AppViewModel::Forms()->Open(New<AllianceDescriptionState>(504));
    player.Tap("AllianceDescriptionForm/Window/Footer/Ask");
    player.Await("AlertPopup/Box/Message", "To join another alliance, leave your current one first.");
    player.Tap("AlertPopup/Box/Answers/First");
    AppViewModel::Forms()->Close();
    player.Tap("Buttons/Alliance");
    leave();
    player.Tap("Pages/Alliances/Tabs/Join");
    const char* decline = "Pages/Join/Content/List/0/Buttons/Decline";
    player.Tap(decline);
    player.Await("Pages/Join/Content/List/0/Alliance/Name", "Desert Foxes");
    EXPECT_TRUE(TapGuard::Ignores(ScreenPlayer::PlaceOf(decline))) << "A double tap would also decline the next one";
    // An invitation was sent by the alliance, so accepting it is enough, and the player is a
    // member without anybody else's consent.
    player.Tap("Pages/Join/Content/List/0/Buttons/Accept");
    player.Await("Pages/Alliance/Content/Info/Header/Card/Name", "Desert Foxes");
    leave();
    player.Tap("Pages/Alliances/Tabs/Rating");
    player.Tap("Pages/Rating/Content/Alliances/List/2");
    player.Tap("AllianceDescriptionForm/Window/Footer/Ask");
    player.Tap("AlertPopup/Box/Answers/First");
    EXPECT_FALSE(player.Shows("AllianceDescriptionForm/Window/Footer/Ask"));
    // The decision is made on the server, and the client learns about it only when it asks again.
    // Moving the clock forward makes that request due.
    player.clock->Advance(TimeSpan::FromMinutes(2));
    // The alliance has accepted the request.
    player.Await("Pages/Alliance/Content/Info/Header/Card/Name", "Desert Foxes");
}

// Other tests play with a player who isn't a beginner. The empty braces mean that no settings are
// changed, so the beginner is the only difference.
TEST(AllianceScreensTest, BeginnersSeeWhatTheCityAddsToTheInfluence) {
    ScreenPlayer player({}, /*isBeginner=*/true);
    player.Enter();
    AppViewModel::Forms()->Open(FormType::AllianceInfoForm, New<AllianceFormState>(501));
    player.Await("AllianceInfoForm/Window/Content/Influence/City/Value", "+25");
}

// Opens many forms for members on top of each other and then removes the player from the alliance
// on the server. None of these forms may stay in front of him, or fail because its alliance is
// gone.
TEST(AllianceScreensTest, WhoIsExcludedIsLedAwayFromWhatIsForMembers) {
    ScreenPlayer player;
    player.Enter();
    Embassy::Open(EmbassyTab::AllianceInfo);
    player.Await("Info/Ways/Members");
    AppViewModel::Forms()->Open(FormType::AllianceStatiscticsForm);
    player.Await("AllianceStatiscticsForm/Window/Content/List/2");
    AppViewModel::Forms()->Open(New<AllianceMissionFormState>(3));
    player.Await("AllianceMissionForm");
    for (const auto type :
         {FormType::AllianceActivityRewardForm, FormType::ClanBonusesForm, FormType::AllianceEffectsForm}) {
        AppViewModel::Forms()->Open(type, New<AllianceFormState>(AppModel::ReadUser().Alliance().Id()));
        // The node at the root of a form has the same name as the value in `FormType`, so the name
        // of the type is enough to find it.
        player.Await(std::string(ToString(type)));
    }
    AppViewModel::Forms()->Open(New<AllianceCityInfoState>(AllianceCityTab::Technologies));
    // Ordinary members can buy missing points, but learn before that they can't start the research.
    player.Tap("Pages/Technologies/Content/List/1/NextLevel/Upgrade");
    player.Await("PurchaseAllianceTechnologyPointsPopup/Box/Permission");
    player.TakePicture("TechnologyPointsOnly");
    // The player turns the purchase down, so no points are bought, and the form for the city stays
    // open while he is excluded.
    player.PressBack();
    player.AwaitGone("PurchaseAllianceTechnologyPointsPopup");
    // Changes the player's data on the server while he is playing. The id of the alliance and the
    // rank go together, because a rank without an alliance would make no sense. The higher
    // revision tells the client that this state is newer than its own.
    Prepare(player, [](UserGameData& data) {
        data.AllianceData->AllianceId.reset();
        data.AllianceData->RankId.reset();
        ++data.Revision;
    });
    // The client isn't told about the exclusion. It finds out with its next regular request, and a
    // minute is enough for that to become due.
    player.clock->Advance(TimeSpan::FromMinutes(1));
    // The tab for founding an alliance is offered only to players without one. Its appearance
    // shows both that the client knows about the exclusion and that it has led the player back to
    // the embassy.
    player.Await("EmbassyForm/Tabs/Create");
    player.TakeErrors();  // The client has requested the former alliance again.
}

}
}
