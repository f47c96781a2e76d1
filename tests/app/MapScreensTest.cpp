/*
 * Plays on the world map through its real screens: moving the base, loading under bad networks,
 * reading place menus, and following marches. Tests enter the game, open the map, and then steer
 * it by taps or through the GlobalMap context of the scene. Places and marches are changed in the
 * notes and the player's data, and the checks look at the nodes or contexts that the map builds
 * from them. CommandExecuting tells whether the map is still loading, so tests that count or jump
 * wait for it first. The map of bases and the map of towers have separate nodes and cameras.
 */
#include <gtest/gtest.h>

#include "app/Marches.h"
#include "app/PreparedPlayer.h"
#include "app/ScreenPlayer.h"
#include "base/Clone.h"
#include "core/Locator.h"
#include "engine/device/Screen.h"
#include "engine/graphics/CanvasGroup.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Text.h"
#include "json/JsonMain.h"
#include "model/army/Troops.h"
#include "model/army/TroopsOrderId.h"
#include "model/army/TroopsPayload.h"
#include "model/army/Unit.h"
#include "model/army/UnitNoteManager.h"
#include "model/army/UnitWrapper.h"
#include "model/heroes/UserMonstersData.h"
#include "model/map/LocationNoteManager.h"
#include "model/map/RaidLocation.h"
#include "model/map/RaidWrapper.h"
#include "model/map/TrackedMapManager.h"
#include "model/map/UserMapData.h"
#include "model/map/UserNoteManager.h"
#include "model/map/UserRaidData.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/User.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/MapSettings.h"
#include "net/ServerTimeManager.h"
#include "screens/forms/MarketStates.h"
#include "screens/scene/MainSceneManager.h"
#include "screens/scene/MainSceneView.h"
#include "screens/scene/mapview/GlobalMapView.h"
#include "screens/scene/mapview/MapItemViews.h"
#include "support/FromNames.h"
#include "view/layout/EventCameraRayTracer.h"
#include "viewmodel/IFormManager.h"
#include "viewmodel/IPopupManager.h"
#include "viewmodel/ScreenTypes.h"

namespace vantrel {
namespace {

/// Opens the map from the base and waits until it shows its places.
auto& OpenMap(ScreenPlayer& player) {
    player.Tap("Buttons/Map");
    player.Await("Locations/Location/Upright");
    // The context belongs to the running scene, so call this after Enter() and don't keep the
    // reference beyond the scene.
    return *Service<MainSceneManager>()->Context()->GlobalMap;
}

TEST(MapScreensTest, PlayersChooseAPlaceToMoveTo) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    // Moving the base needs an item.
    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Others/Move");
    // The player owns no item for the move, so the game offers one instead of showing the tiles.
    player.Await("TeleportationUnavailablePopup/Box/Offer/Buy");
    player.TakePicture("TeleportOffer");
    player.Tap("TeleportationUnavailablePopup/Box/Offer/Buy");
    player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    player.Await("SectorTransfer/Tiles/1/Free");
    player.TakePicture("ChoosingAPlace");

    // The player can still enter a position on the map.
    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Inputs/Close");
    EXPECT_TRUE(ScreenPlayer::Shows("SectorTransfer/Tiles/1/Free"));

    // The player can't move to the current position.
    player.TapAt(player.PlaceOf("Tools/Sector/Apply"));
    EXPECT_FALSE(ScreenPlayer::Shows("TeleportActionPopup"));
    auto& map = Service<MainSceneManager>()->Context()->GlobalMap;
    // This has to be a copy, because the map's position changes in the next line and the expected
    // place is worked out from the old one.
    const MapPosStruct home = map->CurrentPosition;
    map->CurrentPosition.Set({home.X - 6, home.Y - 5});
    // The map needs some time to judge the new position. The button is tapped only after the place
    // has been found free.
    player.Await([&] { return map->SectorTransfer->CanBuild.Value(); });
    player.Tap("Tools/Sector/Apply");
    player.Await("TeleportActionPopup/Box/Answers/Move");
    player.TakePicture("Teleport");
    player.Tap("TeleportActionPopup/Box/Answers/Move");
    // The move has succeeded, and the popup now tells that the next one isn't available yet.
    player.Await("TeleportationUnavailablePopup/Box/Ok");
    EXPECT_FALSE(ScreenPlayer::Shows("SectorTransfer/Tiles"));
    // Reads the base again at each call, so the waits below notice a move.
    const auto base = [] { return MapPosStruct(AppModel::ReadUser().MapPos()); };
    const MapPosStruct chosen{home.X - 6, home.Y - 5};
    EXPECT_EQ(base(), chosen);
    player.Tap("TeleportationUnavailablePopup/Box/Ok");

    // The Black Market sells two items that move the base: to a random place, and to a place on the map.
    const auto buyAndUse = [&](const std::string& item) {
        AppViewModel::Forms()->Open(FormType::BlackMarketForm, New<BlackMarketState>(Categories::Teleports));
        player.Tap("BlackMarketForm/Window/Content/Sections/5/Items/" + item + "/Buttons/BuyAndUse");
        player.Tap("PurchaseConfirmationPopup/Box/Answers/Ok");
    };
    buyAndUse("0");
    player.Tap("TeleportActionPopup/Box/Answers/Move");
    player.Tap("TeleportationUnavailablePopup/Box/Ok");  // This opens the map at the new place.
    // The new place is random, so the test can only ask that it differs from the last one and that
    // the map has gone there.
    player.Await([&] { return base() != chosen && map->CurrentPosition.Value() == base(); });
    buyAndUse("1");
    player.Tap("TeleportInfoPopup/Box/Answers/Move");
    // The second item doesn't move the base by itself. It leads to the tiles, where the player
    // chooses.
    player.Await("SectorTransfer/Tiles");
}

// Three days must pass between two moves, and the last one was a day ago, so two days are left.
// The popup must show this time and must not offer an item that would be useless until then.
TEST(MapScreensTest, NobodyIsSoldATeleportThatHeCanNotUseYet) {
    ScreenPlayer player(
        {SignInParameter<SectorTeleportationSettings>("st", R"({"Enabled":1,"RegularTeleportationDelayDays":3})")});
    Prepare(player, [](UserGameData& data) {
        data.MapData = New<UserMapData>();
        // The time is counted back from the player's own data, so the result doesn't depend on the
        // day of the test.
        data.MapData->LastTeleportationTime = data.NormalizationTime - TimeSpan::FromDays(1);
    });
    player.Enter();
    player.Tap("Buttons/Map");
    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Others/Move");
    player.Await("TeleportationUnavailablePopup/Box/Timer");
    EXPECT_FALSE(ScreenPlayer::Shows("TeleportationUnavailablePopup/Box/Offer"));
}

TEST(MapScreensTest, WhereSomethingStandsIsNoPlaceToMoveTo) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // The base and the raid location get fixed cells before the game starts, so the test knows
        // which cell is taken.
        data.MapPos = New<MapPos>(-120, -80);
        data.RaidData->Locations.ToList()[0]->MapPos = New<MapPos>(-118, -79);
    });
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await("Bases/Sectors/Sector");
    auto& map = *Service<MainSceneManager>()->Context()->GlobalMap;
    map.SectorTransfer->ShowTeleport();
    // The cell beside the raid location comes first and is free. This proves that the refusal that
    // follows belongs to the raid's cell and not to the whole area.
    map.CurrentPosition.Set({-117, -79});
    player.Await([&] { return map.SectorTransfer->CanBuild.Value(); });
    map.CurrentPosition.Set({-118, -79});  // This cell has a raid location.
    player.Await([&] { return !map.SectorTransfer->CanBuild; });
    // The client forgets the locations it knows, and the latency delays the news about them. So
    // there is a moment in which the mine's cell looks free.
    AppModel::LocationNotes().Clear();
    player.SetLatency(TimeSpan::FromMilliseconds(300));
    map.CurrentPosition.Set({125, 86});  // This cell has a mine that the client doesn't know yet.
    // At first the cell passes as free. When the locations arrive, the verdict must be corrected
    // although the player hasn't moved the map.
    player.Await([&] { return map.SectorTransfer->CanBuild.Value(); });
    player.Await("Locations/Location/Upright");
    // The locations are visible now. A few frames let the check of the cell catch up with them.
    ScreenPlayer::PlayFrames(3);
    EXPECT_FALSE(map.SectorTransfer->CanBuild);
}

TEST(MapScreensTest, WhatTheServerKeepsUpToDateIsShownAtOnce) {
    ScreenPlayer player(
        {"map_tracking", R"(map_tracking_settings:{"l":99})"});
    player.Enter();
    auto& map = OpenMap(player);
    // Places that are still loading would change the count too, so the map has to be idle before
    // it is taken.
    player.Await([&] { return !map.CommandExecuting; });
    const int32_t before = map.Locations->Count();
    // The known note is cloned, because changing it in place would move the existing mine instead
    // of adding a second one.
    const auto mine = Clone(AppModel::LocationNotes()[2001]);
    mine->Id = 2999;
    mine->MapPos = New<MapPos>(map.UserPosition.Value().X + 1, map.UserPosition.Value().Y + 3);
    // The new mine exists only in the client's notes. The event below is what tells the map about
    // it, and no answer of the server is needed.
    AppModel::LocationNotes().Update(List<Ref<LocationNote>>{mine});
    AppModel::TrackedMap().MapUpdated.Enqueue();
    player.Await([&] { return map.Locations->Count() == before + 1; });
}

TEST(MapScreensTest, OverASlowNetworkThePlayersBaseIsThereAtOnce) {
    ScreenPlayer player;
    player.Enter();
    // With 3 seconds of latency, and with the map's requests refused as well, the base can come
    // only from what the client already knows.
    player.SetLatency(TimeSpan::FromSeconds(3));
    // Requests that the player hasn't started show no errors.
    player.server.Post("faults", R"([{"Method": "GetMap*", "Refuse": true, "Count": 0}])");
    // The second visit checks that the map is as quick and as quiet when it is opened again.
    for (int visit = 0; visit < 2; ++visit) {
        SCOPED_TRACE(visit);
        const auto before = player.clock->Elapsed();
        player.Tap("Buttons/Map");
        player.Await("Bases/Sectors/Sector");
        // Less time has passed than an answer needs, so the base was drawn without waiting for the
        // server.
        EXPECT_LT((player.clock->Elapsed() - before).TotalSeconds(), 3);
        // These frames let the refused requests come back. They must neither remove the base nor
        // show an error.
        ScreenPlayer::PlayFrames(600);
        EXPECT_TRUE(player.Shows("Bases/Sectors/Sector"));
        EXPECT_FALSE(player.Shows("ErrorPopup"));
        ScreenPlayer::PressBack();
        player.Await("Slot1/b_110");
    }
}

TEST(MapScreensTest, TheMapFirstLoadsThePartThatTheCameraShows) {
    ScreenPlayer player;
    player.Enter();
    const MapPosStruct home(AppModel::ReadUser().MapPos());
    const auto scene = Service<MainSceneManager>();
    // Waits until the map is open and has nothing left to load. An open map alone may still be
    // waiting for its parts.
    const auto awaitMap = [&] {
        player.Await([&] { return scene->Context()->MapActive() && !scene->Context()->GlobalMap->CommandExecuting; });
    };
    // The first visit is to a place away from home, so the map has another position to remember
    // than the player's base.
    scene->OpenMap(home + 40);
    awaitMap();
    // A quest leads the player from the map to a building.
    AppViewModel::Forms()->Open(FormType::QuestsForm);
    player.Await("QuestsForm");
    // The scene changes to the base while the form is still open, and the form closes afterwards.
    scene->OpenSector();
    AppViewModel::Forms()->Close();
    player.Await("Slot1/b_110");
    player.SetLatency(TimeSpan::FromSeconds(3));
    const auto before = player.clock->Elapsed();
    player.Tap("Buttons/Map");
    player.Await("Bases/Sectors/Sector");
    // The base appears before an answer could arrive, although the map was last opened elsewhere.
    EXPECT_LT((player.clock->Elapsed() - before).TotalSeconds(), 3);

    // If the player returns to the map of towers at another place, the game requests this place, and not the one of the
    // last visit.
    player.SetLatency({});
    awaitMap();
    scene->SwitchMap();
    player.Await("Territory/Towers/TerritoryTower");
    scene->OpenSector();
    player.Await("Slot1/b_110");
    // Only the first part counts. Later ones could contain the place too, and would hide that the
    // wrong part was requested first.
    std::optional<MapRectStruct> firstPart;
    scene->Context()->GlobalMap->TowersLocationUpdated.Subscribe([&](const MapRectStruct& part) {
        if (!firstPart) firstPart = part;
    });
    scene->OpenMap(home + 40, GlobalMapStates::Towers);
    player.Await([&] { return firstPart.has_value(); });
    // The map opens at home + 40, and the part around it reaches at least to home + 80. The part
    // of the last visit didn't reach that far, so finding the place here proves that the new
    // position was used.
    EXPECT_TRUE(firstPart->Contains(home + 80)) << "This place was too far away at the last visit";
}

TEST(MapScreensTest, TheMapLoadsTheRestWhenTheConnectionIsBack) {
    ScreenPlayer player;
    player.Enter();
    // All requests are refused while the map opens, so it starts without its places.
    player.server.Post("faults", R"([{"Method": "*", "Refuse": true, "Count": 0}])");
    player.Tap("Buttons/Map");
    ScreenPlayer::PlayFrames(600);
    player.server.Post("faults", "[]");
    // The time is taken after the connection has returned. The player does nothing more, so the
    // map has to try again by itself, within 20 seconds.
    const auto before = player.clock->Elapsed();
    player.Await("Locations/Location/Upright");
    EXPECT_LT((player.clock->Elapsed() - before).TotalSeconds(), 20);

    // If only the map's requests fail, they aren't repeated all the time.
    player.server.Post("faults", R"([{"Method": "GetMap*", "Refuse": true, "Count": 0}])");
    auto& map = *Service<MainSceneManager>()->Context()->GlobalMap;
    int32_t requests = 0;
    // The flag changes at the start and at the end of a request. It adds 1 when it becomes true
    // and 0 when it becomes false, so this counts the starts.
    map.CommandExecuting.OnChange.Subscribe([&] { requests += map.CommandExecuting; });
    // The place is far from all that has been shown, so the map must request new parts.
    map.GoToPosition({map.UserPosition.Value().X + 200, map.UserPosition.Value().Y + 200});
    ScreenPlayer::PlayFrames(600);
    // At least one attempt shows that the map really tried. Fewer than 8 in 600 frames show that
    // it pauses between its attempts.
    EXPECT_GT(requests, 0);
    EXPECT_LT(requests, 8);
}

/// This must work with negative coordinates too, and before the client knows the size of the map.
TEST(MapScreensTest, TheMapOpensWhereThePlayerLivesAndShowsTheRaidsAround) {
    ScreenPlayer player;
    // The server's whole state is read, changed and sent back before the player enters, so the
    // game starts with these coordinates.
    const auto user = JsonMain::FromJsonStr<User>(player.server.Get("state.wire"));
    const MapPosStruct home(-120, -80);
    user->GameData->MapPos = New<MapPos>(home.X, home.Y);
    // The raid location lies two cells to the right of the base and one above it, at (-118, -79).
    user->GameData->RaidData->Locations.ToList()[0]->MapPos = New<MapPos>(home.X + 2, home.Y + 1);
    player.server.Post("state.wire", std::string(JsonMain::ToJsonStr(user)));
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await("Raids/Raid/Upright");
    auto& map = *Service<MainSceneManager>()->Context()->GlobalMap;
    EXPECT_EQ(map.CurrentPosition.Value(), home);
    {
        const auto march = New<Unit>();
        march->UnitId = 77;
        march->OwnerUserId = AppModel::UserId();
        march->TargetTypeId = MapObjectTypeId::RaidLocation;
        // For a march to a raid location, this field holds the id of the location and not that of
        // a player.
        march->TargetUserId = user->GameData->RaidData->Locations.ToList()[0]->Id;
        march->TroopsPayload = New<TroopsPayload>();
        march->TroopsPayload->Order = TroopsOrderId::Attack;
        constexpr int32_t Trooper = 1, OrbitalFighter = 10004;
        march->TroopsPayload->Troops = New<Troops>(Trooper, 3)->AddTroops(OrbitalFighter, 7);
        // Five minutes keep the march on its way during the rest of the test.
        march->MoveForward(AppModel::ServerTime().UtcNow(), TimeSpan::FromMinutes(5));
        AppModel::EditUser().Units().Add(march);
    }
    // The raid's context must learn of the march by itself. A text about its troops is the sign
    // that it has.
    player.Await([&] {
        return map.Raids->GetContexts().Any([](const Ref<Context>& raid) {
            return static_cast<GlobalMapRaidLocationContext&>(*raid).Troops.Value() != "";
        });
    });
    player.Await("Raids/Raid/Upright/Look/Target");
    player.Await("RaidUnits/March/Line");
    player.Tap("ActionPanel/Buttons/TrackingButton");
    player.Await("Pages/Tracking/0/Counts/Attacks/Value", "0/7");
    // The order is an attack, but the march counts as a raid because of its target. So the raids
    // show 1 and the attacks stay at 0.
    player.Await("Pages/Tracking/0/Counts/Raids/Value", "1/5");
    player.Await("Pages/Tracking/0/Counts/Recon/Value", "0/5");
    player.Await("Pages/Tracking/0/Counts/Caravans/Value", "0/6");
    ScreenPlayer::PressBack();
    player.AwaitGone("ActionPanel/Pages/Tracking");
    const auto context = map.RaidUnits->GetContexts().First();
    const auto& onMap = static_cast<GlobalMapUnitContext&>(*context);
    EXPECT_EQ(onMap.ToMapPos.Value(), MapPosStruct(home.X + 2, home.Y + 1));
    // Seven of the ten units are fighters and three are troopers, so the larger group decides how
    // the column looks.
    EXPECT_EQ(MarchColumn{onMap.Column.Value()}, MarchColumn::Jets) << "Most of the troops are fighters";
    player.TakePicture("MapRaids");
    // At first, the button of the legend has a caption.
    player.Tap("Introduction/Open/Title");
    player.Await("GlobalMapIntroductionPopup/Box/Head/Title", "The world map");
    ScreenPlayer::PressBack();
    player.AwaitGone("GlobalMapIntroductionPopup");
    // In the territory mode, the back key first returns to the view of the bases.
    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Others/Mode");
    player.Await("Territory/Towers");
    ScreenPlayer::PressBack();
    player.Await("Bases/Sectors");
}

TEST(MapScreensTest, ThePlayerFindsHisWayBack) {
    ScreenPlayer player;
    player.Enter();
    const MapPosStruct home(AppModel::ReadUser().MapPos());
    const auto scene = Service<MainSceneManager>();
    scene->OpenMap(home + 40);
    // The button is faded and not removed, so its node may exist while nobody can see it. It
    // counts as shown when it isn't fully transparent, and a missing node counts as hidden.
    const auto isWayShown = [] {
        const auto button = SceneNode::Find("Tools/GoHome");
        return button && button->Get<CanvasGroup>()->Alpha > 0;
    };
    player.Await(isWayShown);
    player.Tap("Buttons/Home");
    player.Tap("Buttons/Map");
    // The screen doesn't turn black during the change from the base to the map.
    for (int i = 0; i < 15; ++i) {
        const auto& screen = player.drawing->Screen();
        // Takes one screen width of pixels from the middle of the picture. The picture is checked
        // before the next frame is played, so the first check sees the state right after the tap.
        const auto middle = std::span(screen.Pixels()).subspan(screen.Pixels().size() / 2, screen.Width());
        // One bright pixel in the row is enough. If all of them are dark, the screen has turned
        // black.
        EXPECT_TRUE(std::ranges::any_of(middle, [](Color32 pixel) { return pixel.g > 100; })) << i;
        Engine::Frame();
    }
    player.Await("Bases/Sectors");
    // The map has opened at the base, so there is no way home to offer.
    EXPECT_FALSE(isWayShown());
    scene->OpenMap(home + 40);
    player.Tap("Tools/GoHome");
    player.Await([&] { return scene->Context()->GlobalMap->CurrentPosition.Value() == home; });
    // The player makes the window wider.
    const auto& seen = scene->Context()->GlobalMap->CurrentRect;
    const int32_t edge = seen.Value().X2, width = Screen::Width();
    Screen::SetSize(2 * width, Screen::Height());
    player.Await([&] { return seen.Value().X2 > edge; });
    // The size of the screen is shared by all tests, so it is set back.
    Screen::SetSize(width, Screen::Height());
    // The player turns the map and moves north.
    const auto& camera = MainSceneView::Modules.Map()->Controller->ViewCamera;
    const auto turn = camera->RotationPoint->LocalAngles();
    // Only the angle around the vertical axis changes. The other two keep the tilt of the camera.
    camera->RotateCameraWithTweener({turn.x, 90, turn.z}, nullptr);
    player.Tap("Tools/Compass");
    player.Await([&] { return camera->RotationPoint->LocalAngles().y == 0; });
}

TEST(MapScreensTest, ATapOpensThePlaceWhosePictureOrLevelIsThere) {
    ScreenPlayer player;
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await("Bases/Sectors");
    const auto& camera = MainSceneView::Modules.Map()->Controller->ViewCamera;
    // The rays start from the camera of the map, so its lens must also be the one that turns
    // positions into places on the screen.
    const auto world = SceneNode::Find("Bases/Pivot/Camera")->Get<EventCameraRayTracer>();
    const auto lens = world->Node()->Get<Camera>();
    const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    // The player can turn the map.
    for (const float angle : {0.0f, 90.0f}) {
        const auto turn = camera->RotationPoint->LocalAngles();
        camera->RotateCameraWithTweener({turn.x, angle, turn.z}, nullptr);
        // The camera turns over several frames and may stop a little beside the angle, so a tenth
        // of a degree is allowed.
        player.Await([&] { return std::abs(camera->RotationPoint->LocalAngles().y - angle) < 0.1f; });
        // The items are collected again at each call, because the map may add and remove them
        // while it turns.
        const auto items = [] { return SceneNode::Find("Bases")->GetAllBelow<GlobalMapItemView>(); };
        player.Await([&] { return items().Count() >= 10; });
        // Counts the parts that were really tested. If all were missing, hidden or outside the
        // screen, the loop would pass without checking anything.
        int32_t checked = 0;
        for (const auto& item : items())
            for (const char* part : {"Upright/Look", "Upright/Details/Level"}) {
                // Not all kinds of places have both parts, so a missing one is skipped.
                const auto node = item->Node()->FindChild(part);
                if (!node || !node->IsActive()) continue;
                const auto place = Vector2::Of(lens->WorldToScreen(node->Transform()->Position()));
                if (!screen.Contains(place)) continue;
                ++checked;
                const auto hit = world->Raycast(place);
                // The ray must hit something below the same item. A neighbour that covers the
                // picture or the level would open the wrong place.
                EXPECT_TRUE(hit && hit->IsBelow(item->Node())) << item->Node()->Path().View() << "/" << part;
            }
        EXPECT_GT(checked, 0);
    }
    // The player's own base is larger than all others.
    std::vector<float> sizes;
    for (const auto& base : SceneNode::Find("Bases/Sectors")->GetAllBelow<GlobalMapItemView>())
        sizes.push_back(base->Node()->FindChild("Upright/Look")->Transform()->LocalScale().x);
    // The test must stop here if there are no bases, because an empty list has no maximum. A
    // single base would be the largest anyway and prove nothing.
    ASSERT_GT(sizes.size(), 1u);
    EXPECT_EQ(std::ranges::count(sizes, std::ranges::max(sizes)), 1);
}

TEST(MapScreensTest, StrongMonstersAreLarger) {
    ScreenPlayer player;
    Prepare(player, [](UserGameData& data) {
        // The monsters are of one type and differ in level, so their size can only come from that.
        // The rest of the monsters' data stays as it was.
        data.MonstersData->Monsters = FromNames<UserMonstersData>(
            R"({"Monsters":[
                {"Id":1,"Level":7,"HpLeft":1,"Position":{"X":119,"Y":82},"MonsterTypeId":1},
                {"Id":2,"Level":8,"HpLeft":1,"Position":{"X":121,"Y":82},"MonsterTypeId":1},
                {"Id":3,"Level":15,"HpLeft":1,"Position":{"X":121,"Y":78},"MonsterTypeId":1}]})")->Monsters;
    });
    player.Enter();
    player.Tap("Buttons/Map");
    player.Await("Monsters/Monster/Upright");
    std::map<std::string, float> sizes;  // by level
    // The monsters may appear one after the other, so the sizes are gathered at each attempt until
    // all three levels are there.
    player.Await([&] {
        for (const auto& monster : SceneNode::Find("Bases/Monsters")->GetAllBelow<GlobalMapItemView>()) {
            const auto level = monster->Node()->FindChild("Upright/Details/Level/Value")->Get<Text>()->GetText();
            sizes[std::string(level.View())] =
                monster->Node()->FindChild("Upright/Look/Grown/Monster")->Transform()->Scale().x;
        }
        return sizes.contains("7") && sizes.contains("8") && sizes.contains("15");
    });
    EXPECT_LT(sizes["7"], sizes["8"]);
    EXPECT_LT(sizes["8"], sizes["15"]);
}

TEST(MapScreensTest, WithoutContactsTheRadarHasItAll) {
    // The minus sign switches a parameter off that the player would otherwise have.
    ScreenPlayer player({"-user_contact_settings"});
    player.Enter();
    player.Tap("Buttons/Map");
    player.Tap("OnMap/Tools/Ways/Radar");
    // The test visits the tabs one by one and takes pictures. The tabs have to exist for the taps
    // to succeed.
    for (const char* tab : {"Info", "Raids", "Story", "Mines", "Dynamic"}) {
        player.Tap(std::string("RadarForm/Tabs/") + tab);
        player.TakePicture(std::string("Radar") + tab);
    }
}

TEST(MapScreensTest, EachPlaceTellsWhoseItIsAndWhatCanBeDoneThere) {
    ScreenPlayer player({R"(uc:{"e":true})"});
    player.Enter();
    OpenMap(player);
    // Opens the menu of a place directly, without a tap on the map, and waits for its buttons. The
    // notes are constant while Open() takes a changeable object, hence the cast.
    const auto look = [&](PopupType menu, const Ref<const Object>& place, const std::string& picture) {
        AppViewModel::Popups()->Open(menu, Ref(const_cast<Object*>(place.Get())));
        player.Await(std::string(ToString(menu).View()) + "/Box/Buttons");
        player.TakePicture(picture);
    };
    // Waits until the menu is really gone. Otherwise the next look() at the same menu could find
    // the buttons of the old one.
    const auto leave = [&](PopupType menu) {
        AppViewModel::Popups()->Close(menu);
        player.AwaitGone(ToString(menu).View());
    };
    // There is a city of the player's own alliance, and one of another alliance.
    AppModel::LocationNotes().Update(FromNames<LocationNote>(
        R"({"Id":9,"MapPos":{"X":121,"Y":90},"Name":"Northgate","OccupantAllianceId":501,
            "CityInfo":{"AllianceId":501,"Level":6}})"));
    AppModel::LocationNotes().Update(FromNames<LocationNote>(
        R"({"Id":10,"MapPos":{"X":131,"Y":70},"Name":"Ironhold","OccupantAllianceId":502,
            "CityInfo":{"AllianceId":502,"Level":3}})"));
    look(PopupType::GlobalMapSectorMenuPopup, AppModel::UserNotes()[1002], "BaseMenuAlly");
    // Player 1002 is an ally. The menu then has a separate button for missiles in place of the
    // usual one.
    EXPECT_TRUE(player.Shows("GlobalMapSectorMenuPopup/Box/Buttons/MissileAtAlly"));
    EXPECT_FALSE(player.Shows("GlobalMapSectorMenuPopup/Box/Buttons/Missile"));
    leave(PopupType::GlobalMapSectorMenuPopup);
    look(PopupType::GlobalMapAllianceCityMenuPopup, AppModel::LocationNotes()[9], "CityMenuOwn");
    player.Tap("GlobalMapAllianceCityMenuPopup/Box/Buttons/Note");
    player.Await("UserContactsChangePopup/Box/Answers/Save");
    AppViewModel::Popups()->Close(PopupType::UserContactsChangePopup);
    player.AwaitGone("UserContactsChangePopup");
    look(PopupType::GlobalMapAllianceCityMenuPopup, AppModel::LocationNotes()[10], "CityMenu");
    // Asking for an attack closes the menu.
    player.Tap("GlobalMapAllianceCityMenuPopup/Box/Buttons/Request");
    player.AwaitGone("GlobalMapAllianceCityMenuPopup");
    // The request may have left something open, so the next menu starts from an empty screen.
    AppViewModel::CloseAllPopups();
    look(PopupType::GlobalMapTowerMenuPopup, AppModel::LocationNotes()[2005], "TowerMenuOwn");
    player.Tap("GlobalMapTowerMenuPopup/Box/Buttons/Enter");
    player.Await("EmitterInfoForm/Tabs");
    player.Tap("EmitterInfoForm/Header/Close");
    player.AwaitGone("EmitterInfoForm");
    look(PopupType::GlobalMapTowerMenuPopup, AppModel::LocationNotes()[2004], "TowerMenu");
    leave(PopupType::GlobalMapTowerMenuPopup);
    // The player can send help to an ally, but not attack.
    AppModel::LocationNotes().Update(2003, [](LocationNote& note) { note.OccupantUserId = 1002; });
    look(PopupType::GlobalMapLocationMenuPopup, AppModel::LocationNotes()[2003], "MineMenuAlly");
    EXPECT_TRUE(player.Shows("GlobalMapLocationMenuPopup/Box/Buttons/Reinforcement"));
    EXPECT_TRUE(player.Shows("GlobalMapLocationMenuPopup/Box/Details/Occupant/Emblem/Emblem"));
    EXPECT_FALSE(player.Shows("GlobalMapLocationMenuPopup/Box/Buttons/Occupy"));
    leave(PopupType::GlobalMapLocationMenuPopup);
    look(PopupType::GlobalMapRaidLocationMenuPopup, AppModel::ReadUser().Raids().Get(1), "RaidMenu");
    {
        // New raid locations replace the old ones.
        const auto user = AppModel::EditUser();
        auto& raids = user.RawGameData()->RaidData->Locations;
        raids.Remove(raids.Get(1));
        // Removing the location doesn't tell anybody, so the event has to follow.
        user.Raids().LocationsChanged.Enqueue();
    }
    // Nobody closes this menu. It must go by itself when its raid location no longer exists.
    player.AwaitGone("GlobalMapRaidLocationMenuPopup");
    // Opens the menu of a monster and returns the picture it shows. The monsters share id, level
    // and place, so a different picture can only come from the type.
    const auto openMonster = [&](const char* type, const char* picture) {
        look(PopupType::GlobalMapMonsterLocationMenuPopup,
             FromNames<UserMonster>(R"({"Id":1,"Level":1,"HpLeft":70,"Position":{"X":120,"Y":80},"MonsterTypeId":)" +
                                    std::string(type) + "}"),
             picture);
        return SceneNode::Find("GlobalMapMonsterLocationMenuPopup/Box/Head/Picture")->Get<Image>()->ShownSprite();
    };
    const auto ravager = openMonster("1", "MonsterMenu");
    leave(PopupType::GlobalMapMonsterLocationMenuPopup);
    EXPECT_NE(openMonster("2", "MonsterMenuIronhorn"), ravager) << "Each type of monster has its own picture";
    leave(PopupType::GlobalMapMonsterLocationMenuPopup);
    constexpr auto LockedSpot = R"({"Id":7,"MapPos":{"X":122,"Y":84},"MapStateId":2})";
    look(PopupType::GlobalMapTeleportPopup, FromNames<UserNote>(LockedSpot), "EmptySpotMenu");
}

TEST(MapScreensTest, MissilesHitWhoeverIsInReach) {
    ScreenPlayer player;
    player.Enter();
    auto& map = OpenMap(player);
    map.GoToPosition(MapPosStruct(131, 77));
    // Both conditions are needed: the map must have arrived at the cell, and its places must be
    // loaded before one can be tapped.
    player.Await([&] { return !map.CommandExecuting && map.CurrentPosition.Value() == MapPosStruct(131, 77); });
    ScreenPlayer::PlayFrames(60);
    // This taps the map itself and not a named node, so the place under the finger decides which
    // menu opens.
    player.TapAt(player.Scaled({270, 480}));
    player.Await("GlobalMapSectorMenuPopup/Box/Buttons/Missile");
    player.TakePicture("MissileMenu");
    player.Tap("GlobalMapSectorMenuPopup/Box/Buttons/Missile");
    player.Await("TroopsSendingForm/Window/Footer/Order/Send");
    EXPECT_FALSE(ScreenPlayer::Shows("Sector/0/Group"));  // The heading above already says "Your missiles".
    player.Type("Sector/0/Card/Choice/Quantity/Number", "1");
    // The enter key ends the input, so that the quantity is taken over before the order is sent.
    ScreenPlayer::PressEnter();
    player.TakePicture("MissileSending");
    player.Tap("TroopsSendingForm/Window/Footer/Order/Send");
    player.AwaitGone("TroopsSendingForm");
    EXPECT_EQ(AppModel::ReadUser().Units().MissileStrikesCounter(), 4);
    // Three minutes are enough for the missile to arrive, and the report then opens by itself.
    player.clock->AdvanceMilliseconds(180'000);
    player.Await("BattleResultForm/Window/Content/Battle");
    // One missile was sent, so one is lost. The text uses a real minus sign and not a hyphen.
    player.Await("Battle/Duel/Armies/Own/Troops/List/0/Texts/Line/Lost", "−1");
    player.TakePicture("MissileReport");
}

TEST(MapScreensTest, AnAttackByAStrangerIsSeenAsSoonAsItIsKnownWhereHeLives) {
    ScreenPlayer player;
    player.Enter();
    constexpr int64_t Stranger = 7777;
    const MapPosStruct home = OpenMap(player).UserPosition;
    // The client has no note about the attacker, so it knows of the march but not where it starts,
    // and can't draw it.
    SendRobbers(Stranger, AppModel::UserId());
    ScreenPlayer::PlayFrames(20);
    EXPECT_FALSE(ScreenPlayer::Shows("Units/March/Marker/Look"));
    const auto note = New<UserNote>();
    note->Id = Stranger;
    note->MapPos = New<MapPos>(home.X + 2, home.Y + 2);
    // The note brings the missing place, two cells from the base in both directions. The march
    // must then appear without being reported again.
    AppModel::UserNotes().Update(List<Ref<UserNote>>{note});
    player.Await("Units/March/Marker/Look");
    player.Tap("ActionPanel/Buttons/TrackingButton");
    player.Await("Pages/Tracking/2/Order");
    player.TakePicture("ActionPanelEnemy");
    // Each row shows only the march that arrives next, but leads to the list of all marches.
    SendRobbers(AppModel::UserId(), 1004);
    player.Await("Pages/Tracking/0/Order");
    EXPECT_FALSE(ScreenPlayer::Shows("Pages/Tracking/0/All"));
    SendRobbers(AppModel::UserId(), 1003);
    player.Await([&] { return player.Tells("Pages/Tracking/0", "Show all 2"); });
    player.TakePicture("ActionPanelMarches");
    player.Tap("Pages/Tracking/0");
    // Entry 1 is the second one, so both marches are in the list.
    player.Await("CommandCenter/Pages/Marches/Content/List/1");
}

TEST(MapScreensTest, TheWarningOfAnAttackLeadsToTheMarches) {
    ScreenPlayer player;
    player.Enter();
    constexpr int64_t Neighbour = 1004, Attacker = 1003;
    // Five marches of the player fill the top of the list, so that the attack lies below the
    // visible part.
    for (int32_t i = 0; i < 5; ++i) SendRobbers(AppModel::UserId(), Neighbour);
    SendRobbers(Neighbour, AppModel::UserId());
    {
        // Scouts don't attack.
        auto user = AppModel::EditUser();
        // The first enemy march becomes a scout. It must still show its time on the button, but
        // give no warning.
        user.Units().Get().Where(UnitIs::Enemy)[0]->TroopsPayload->Order = TroopsOrderId::Intelligence;
    }
    player.Await("TrackingButton/Time");
    // The march is already known here. The frames give a wrong warning the time to appear.
    ScreenPlayer::PlayFrames(60);
    EXPECT_FALSE(ScreenPlayer::Shows("Warning/Attack"));
    SendRobbers(Attacker, AppModel::UserId(), 25);
    player.Await("Warning/Attack/Texts/Attacker", "Colonel Varga");
    player.TakePicture("AttackWarning");
    player.Tap("Warning/Attack");
    // The player's own marches come first, but the list scrolls to the attack.
    player.Await("CommandCenter/Pages/Marches/Content/List/6");
    player.TakePicture("AttackInList");
    // The entries 0 to 4 are the player's own, so 5 is the first of the enemies. A height above 0
    // means that the list has scrolled far enough to show it.
    EXPECT_GT(player.PlaceOf("CommandCenter/Pages/Marches/Content/List/5/Card/Help").y, 0);
}

TEST(MapScreensTest, VehiclesLookInTheDirectionOfTheirMarch) {
    ScreenPlayer player;
    player.Enter();
    auto& map = OpenMap(player);
    const MapPosStruct home = map.UserPosition;
    // Marches of eight players come from all directions. Then they return.
    const auto getWay = [](int32_t i) { return MapPosStruct{i % 3 - 1, i / 3 - 1}; };
    constexpr int64_t FirstStranger = 7000;
    for (int32_t i = 0; i < 9; ++i) {
        if (getWay(i) == MapPosStruct()) continue;
        const auto stranger = New<UserNote>();
        stranger->Id = FirstStranger + i;
        // The strangers live two cells away, so the one with number 5 is at home + (2, 0).
        stranger->MapPos = New<MapPos>(home.X + 2 * getWay(i).X, home.Y + 2 * getWay(i).Y);
        AppModel::UserNotes().Update(List<Ref<UserNote>>{stranger});
        SendRobbers(stranger->Id, AppModel::UserId());
    }
    player.Await("Units/March/Marker/Look");
    for (const bool returns : {false, true}) {
        if (returns) {
            for (const auto& march : map.Units->GetContexts()) {
                const auto& unit = static_cast<const GlobalMapUnitContext&>(*march).KnownUnit();
                const auto user = AppModel::EditUser();
                // The direction changes in the unit itself, so the event has to report it to the
                // map. Both happen within one edit.
                unit->MoveBack(AppModel::ServerTime().UtcNow(), TimeSpan::FromMinutes(4));
                user.Units().OnUnitStateChanged.Enqueue(unit);
            }
        }
        ScreenPlayer::PlayFrames(40);
        player.TakePicture(returns ? "MarchesBack" : "Marches");
        int32_t count = 0;
        // The map keeps marches that it doesn't use as inactive nodes, and these must not be
        // counted.
        for (const auto& march : SceneNode::Find("Units/March")->Parent()->Children()) {
            if (!march->IsActive()) continue;
            ++count;
            // A cell of this map is 10 units wide, and the Y of a map position is the z of the
            // scene.
            constexpr float Cell = 10;
            const auto place = march->FindChild("Marker")->Transform()->LocalPosition();
            // The place relative to the base gives the direction of the drive. A march from the
            // right side comes towards the base and so drives left, which needs the minus. On its
            // way back it drives to the side where it is.
            const float sign = returns ? 1 : -1;
            const float right = sign * (place.x - static_cast<float>(home.X) * Cell);
            const float up = sign * (place.z - static_cast<float>(home.Y) * Cell);
            const auto front = march->FindChild("Marker/Look/First"), back = march->FindChild("Marker/Look/FirstAway");
            // A vehicle has one picture from the front and one from behind, and exactly one of
            // them may be visible.
            EXPECT_NE(front->IsActive(), back->IsActive());
            // Half a cell is the limit below which a march counts as level. A march that comes
            // straight from the side drives neither up nor down, so either picture is right.
            if (std::abs(up) > Cell / 2) {
                EXPECT_EQ(back->IsActive(), up > 0) << right << ", " << up;
            }
            const auto& seen = back->IsActive() ? back : front;
            if (std::abs(right) > Cell / 2) {
                // The pictures are drawn for one side and mirrored for the other, so the sign of
                // the scale tells where the vehicle looks.
                EXPECT_EQ(seen->Transform()->LocalScale().x > 0, right > 0) << right << ", " << up;
            }
        }
        // Nine cells without the one in the middle. This also fails if the loop has found no
        // marches at all.
        EXPECT_EQ(count, 8);
    }
}

TEST(MapScreensTest, PlayersFollowMarchesAndSeeWhoHoldsTheWorld) {
    ScreenPlayer player;
    player.Enter();
    auto& map = OpenMap(player);
    const MapPosStruct home = map.UserPosition;
    SendRobbers(AppModel::UserId(), 1004);
    player.Await("Units/March/Marker/Look/Own");
    ScreenPlayer::PlayFrames(20);
    player.TakePicture("MapMarch");
    const auto& camera = MainSceneView::Modules.Map()->Controller->ViewCamera->GetCamera();
    // Taps a single vehicle of the column at its current place on the screen. It is worked out at
    // each call, because the march moves on.
    const auto tapVehicle = [&](const char* name) {
        const auto vehicle = SceneNode::Find("Units/March/Marker/Look")->FindChild(name);
        player.TapAt(Vector2::Of(camera->WorldToScreen(vehicle->Transform()->Position())));
        player.Await("Tools/UnitInfo/Buttons/Target");
    };
    // The target lies above the base, so the vehicles are seen from behind. Tapping the first or
    // the second one must open the same panel.
    tapVehicle("FirstAway");
    player.PressBack();
    player.AwaitGone("Tools/UnitInfo/Buttons/Target");
    tapVehicle("SecondAway");
    player.TakePicture("MarchInfo");
    // The march is kept here, because the panel closes several times below and has to be opened
    // for it again.
    const auto march = map.UnitInfo->UnitData->Value();
    player.PressBack();
    player.AwaitGone("Tools/UnitInfo/Buttons/Target");
    // The back key has closed the panel and nothing else. The map behind it is still open.
    EXPECT_TRUE(Service<MainSceneManager>()->Context()->MapActive());
    map.MapPosInput->OnShowHide();
    march->OpenMenu();  // This closes the keypad, which covers the buttons.
    player.Tap("Tools/UnitInfo/Buttons/Target");
    // This is the cell where player 1004 lives, the target of the march.
    player.Await([&] { return map.CurrentPosition.Value() == MapPosStruct(122, 90); });
    EXPECT_FALSE(ScreenPlayer::Shows("Tools/UnitInfo"));
    // Going to a place has closed the panel, so it is shown again before its next button is
    // tapped.
    map.UnitInfo->Show(march);
    player.Tap("Tools/UnitInfo/Buttons/Enemy");  // This shows the other end of the march.
    player.Await([&] { return map.CurrentPosition.Value() == home; });
    map.UnitInfo->Show(march);
    player.Tap("Tools/UnitInfo/Buttons/More");
    player.Await("GlobalMapUnitMenuPopup/Box/Head/Name", "Attack");
    player.TakePicture("MarchMenu");
    player.TapAt(player.Scaled({20, 900}));
    player.AwaitGone("GlobalMapUnitMenuPopup");

    // A recalled march turns around at its current position.
    const float gone = march->Progress();
    {
        const auto user = AppModel::EditUser();
        march->KnownUnit()->MoveBack(AppModel::ServerTime().UtcNow(), TimeSpan::FromMinutes(4));
        user.Units().OnUnitStateChanged.Enqueue(march->KnownUnit());
    }
    player.Await([&] { return march->IsInversingDirection.Value(); });
    // If the march started again from one of its ends, its progress would jump. A small difference
    // is allowed, because time passes until the map has turned it around.
    EXPECT_NEAR(march->Progress(), gone, 0.05f);

    // Marches of other players disappear from the map when they arrive.
    const auto caravan = New<UnitNote>();
    caravan->UnitId = 77;
    // Neither the sender nor the receiver is the player, so the march comes from the notes and not
    // from his own units.
    caravan->OwnerUserId = 1002;
    caravan->TargetUserId = 1003;
    caravan->From = New<MapPos>(home.X - 1, home.Y + 2);
    caravan->To = New<MapPos>(home.X + 2, home.Y + 2);
    caravan->Departure = AppModel::ServerTime().UtcNow();
    // Five seconds are long enough to see the march and short enough to wait for its end. Nobody
    // removes the note, so the map must notice the arrival itself.
    caravan->Arrival = caravan->Departure.AddSeconds(5);
    caravan->Kind = UnitKind::Caravan;
    AppModel::UnitNotes().Update(caravan);
    map.MarkAsDirty();
    player.Await("OtherUnits/March/Marker");
    player.AwaitGone("OtherUnits/March/Marker");

    // The player goes to a tower by its number, and back home.
    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Ways/Centre");
    // An empty position is the cell (0, 0), the centre of the world.
    EXPECT_EQ(Service<MainSceneManager>()->Context()->GlobalMap->CurrentPosition.Value(), MapPosStruct());
    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Inputs/Tower");
    // The keys spell 2005, the id of a tower's note, and the map must go to the cell of this
    // tower.
    for (const char* key : {"2", "0", "0", "5"}) player.Tap(std::string("Tools/GoTo/Keys/") + key);
    player.TakePicture("MapKeys");
    player.Tap("Tools/GoTo/Apply");
    player.Await([&] { return map.CurrentPosition.Value() == MapPosStruct(114, 88); });
    map.GoToPosition(home + 40);
    // The map has to finish loading the distant place before the picture is taken.
    player.Await([&] { return !map.CommandExecuting; });
    ScreenPlayer::PlayFrames(30);
    player.TakePicture("FarFromHome");
    player.Tap("Tools/GoHome");
    player.Await([&] { return map.CurrentPosition.Value() == home; });

    player.Tap("Ways/GoTo");
    player.Tap("Tools/GoTo/Others/Mode");
    map.OnSwitchModeClick();  // A double tap doesn't switch the map back.
    player.Await("Territory/Towers/TerritoryTower");
    EXPECT_FALSE(ScreenPlayer::Shows("Bases"));
    const auto cells = [] { return SceneNode::Find("Territory/Areas/Cells")->Get<MeshFilter>()->Mesh; };
    // The mesh exists before it has content, so the test waits for its first corners.
    player.Await([&] { return !cells()->Data().Vertices.empty(); });
    ScreenPlayer::PlayFrames(20);
    player.TakePicture("Territory");
    // The Northern Tower stands behind a city. A tap on its top opens the tower, and not the city.
    constexpr MapPosStruct NorthernTower{120, 85};
    const auto tower =
        SceneNode::Find("Territory/Towers")->GetAllBelow<GlobalMapItemView>().FirstOrDefault([&](const auto& each) {
            // On this map a cell is one unit wide, so the position can be compared with the column
            // directly. On the map of the bases, it would be ten times as large.
            return each->Node()->Transform()->LocalPosition().x == NorthernTower.X;
        });
    // The point lies 0.3 above the origin of the picture, measured in the picture's own space.
    // Turning it into a world position takes its tilt and size into account.
    const auto top = tower->Node()->FindChild("Upright/Look")->Transform()->ToWorld().Point({0, 0.3f, 0});
    // The map of towers has its own camera. The one used for the vehicles above would give another
    // place on the screen.
    player.TapAt(Vector2::Of(SceneNode::Find("Territory/Pivot/Camera")->Get<Camera>()->WorldToScreen(top)));
    player.Await("GlobalMapTowerMenuPopup/Box/Head/Name", "Northern Tower");
    ScreenPlayer::PressBack();
    player.AwaitGone("GlobalMapTowerMenuPopup");
    // The owner of the tower changes while it is visible.
    AppModel::LocationNotes().UpdateAllianceOwner({2006}, 999);
    // Six minutes make the visible places due for an update, and no tap is needed for it.
    player.clock->Advance(TimeSpan::FromMinutes(6));
    player.TellTime();
    player.Await([] { return AppModel::LocationNotes()[2006]->OccupantAllianceId == 501; });
    player.Tap("PeriodicQuestCompletePopup/Box/Answers/Ok");  // The player's troops in training are ready.
    player.Tap("Ways/Mode");
    player.Await("Locations/Location/Upright");
    // Both maps share their position, so the map of the bases opens at the tower that was visited
    // last.
    EXPECT_EQ(map.CurrentPosition.Value(), NorthernTower);
}

}
}
