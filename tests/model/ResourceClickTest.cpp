/*
 * Checks that resources collected by clicking a building count in the client at once and reach the
 * server with the next request, even if that request fails or a new state arrives before its
 * answer. The fixture fills the storage in the server's state before it signs in, so both sides
 * start from the same amount. The tests then compare the balance in the client with the storage
 * and the balance read back from the server.
 */
#include "json/JsonMain.h"
#include "model/commands/RequestDto.h"
#include "model/commands/RequestResponseManager.h"
#include "model/commands/ResponseDto.h"
#include "model/player/NormalizationWrapper.h"
#include "model/player/Normalizer.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/SceneObject.h"
#include "model/player/SceneObjectInfo.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/quests/QuestCommands.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/sector/Scene.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

constexpr int64_t Mine = 110;

/// The player can collect 40 uranium from a mine.
class ResourceClickTest : public GameServerFixture {
protected:
    ResourceClickTest() : GameServerFixture({"--rate", "0", "--feature", "local_storage:0.5;0"}) {
        // The storage is filled in a copy of the server's state. The copy has to be sent back
        // before the sign-in, so that the client also starts with the 40 uranium.
        const auto player = PlayerOnServer();
        StorageOf(*player) = Resources::FromUranium(40);
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignIn();
        // The limit is raised so that a full account can't cut the collected amount, which the
        // tests expect to be added in full.
        AppModel::EditUser().Resources().ResourcesLimit = Resources::GetMaxValue();
    }

    Ref<User> PlayerOnServer() const { return JsonMain::FromJsonStr<User>(server.Get("state.wire")); }
    // Returns a reference into the player's own objects, so that the constructor can replace the
    // storage by assigning to it. The player must have the building, as the search result is used
    // directly.
    static Ref<Resources>& StorageOf(const User& player) {
        const auto& objects = player.GameData->Sector->SectorScene->SceneObjects;
        return objects.FirstOrDefault([](const auto& each) { return each->Id == Mine; })->BuildingInfo->LocalStorage;
    }
    /// Sends a request. Each request also reports the collected resources.
    static void Send() { Run(New<TryCompleteQuestCmd>(QuestCompletionByClientCode{}, 0)->DisableErrorPopup()); }
    static double Collect() {
        auto user = AppModel::EditUser();
        const auto collected = user.Sector().TryClickResourceBuilding(user.Sector().GetBuilding(Mine));
        return collected ? collected->Uranium : 0;
    }
    static double Uranium() { return AppModel::ReadUser().Resources().Raw()->Uranium; }

    const Using<SteppedClock> clock{New<SteppedClock>()};  // The server's clock stands still too.
};

TEST_F(ResourceClickTest, WhatIsCollectedReachesTheServerWithTheNextRequest) {
    const double before = Uranium();
    EXPECT_EQ(Collect(), 40);
    // The second click yields nothing because the first one already emptied the client's storage.
    // The server still holds its 40 until the request is sent.
    EXPECT_EQ(Collect(), 0);
    EXPECT_EQ(Uranium(), before + 40);
    EXPECT_EQ(StorageOf(*PlayerOnServer())->Uranium, 40);
    Send();
    EXPECT_EQ(StorageOf(*PlayerOnServer())->Uranium, 0);
    EXPECT_EQ(Uranium(), before + 40);
    EXPECT_EQ(PlayerOnServer()->GameData->Account->Resources->Uranium, before + 40);
}

TEST_F(ResourceClickTest, WhatIsCollectedWhileAnActionIsOnItsWayStaysCollected) {
    const double before = Uranium();
    {
        // This guard ends with the block, before Collect takes its own.
        auto user = AppModel::EditUser();
        Normalizer::SetMode(user, NormalizationMode::Light, true);
        Normalizer::Normalize(user, user.Normalization().Time().AddSeconds(1));
    }
    EXPECT_NEAR(Collect(), 40, 1);
    auto user = AppModel::EditUser();
    // The light step returns the time it reached, and the full step below runs to that same time.
    // The change of mode must neither refill the storage nor take the 40 uranium back. The
    // tolerance of 1 allows for small changes during the simulated seconds.
    const DateTime later = Normalizer::Normalize(user, user.Normalization().Time().AddSeconds(1));
    Normalizer::SetMode(user, NormalizationMode::Full, true);
    Normalizer::Normalize(user, later);
    EXPECT_NEAR(user.Resources().Raw()->Uranium, before + 40, 1);
    EXPECT_NEAR(user.Sector().GetBuilding(Mine)->BuildingInfo->LocalStorage->Uranium, 0, 1);
}

TEST_F(ResourceClickTest, WhatAFailedRequestTookAlongGoesWithTheNextOne) {
    const double before = Uranium();
    Collect();
    // The fault is posted before the first request, so it hits that one and not the second. The
    // second request has to bring the click along again, since the server's storage is empty after
    // it.
    server.Post("faults", R"([{"Code": 5}])");
    Send();
    EXPECT_EQ(Uranium(), before + 40);
    Send();
    EXPECT_EQ(Uranium(), before + 40);
    EXPECT_EQ(StorageOf(*PlayerOnServer())->Uranium, 0);
}

TEST_F(ResourceClickTest, WhatAFailedRequestTookAlongIsCollectedFromAStateThatCameMeanwhile) {
    const double before = Uranium();
    auto& manager = AppModel::ServerRequestResponse();
    // In the first round the new state doesn't know of the click, in the second it does. The
    // second round doesn't collect again, because undoing the first request left its click waiting
    // to be sent.
    for (const bool isKnown : {false, true}) {
        const auto answer = New<ResponseDto>();
        answer->UserGameData = PlayerOnServer()->GameData;
        if (!isKnown) Collect();
        const auto lost = New<RequestDto>();
        manager.InitRequestDto(*lost);
        ASSERT_TRUE(lost->ClickedResourceBuildingIds);
        if (isKnown) answer->UserGameData->Sector->LastResourceBuildingClickId = 1;
        // The answer has the next revision, so it counts as newer than the state that the request
        // was made from.
        answer->ServerTime = lost->KnownServerTime;
        answer->UserRevision = lost->KnownUserRevision + 1;
        manager.ProcessResponseDto(answer, true);
        // The new state replaces the one with the collected uranium, so the balance falls back.
        // Undoing the request then collects again what the new state lacks: 40 in the first round
        // and nothing in the second, where click 1 is already included.
        EXPECT_EQ(Uranium(), before);
        manager.UndoRequestDto(lost);
        EXPECT_EQ(Uranium(), isKnown ? before : before + 40);
    }
}

}
}
