#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/map/TradingPayload.h"
#include "model/map/TroopsOrderId.h"
#include "model/map/TroopsPayload.h"
#include "model/map/TroopsWrapper.h"
#include "model/map/UnitSendCmd.h"
#include "model/map/UnitStates.h"
#include "model/map/UnitWrapper.h"
#include "model/map/UserWorldData.h"
#include "model/player/ResourceWrapper.h"
#include "model/player/Resources.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Troops.h"
#include "model/sector/UserTroopsData.h"
#include "support/GameServerFixture.h"
#include "support/TestFolder.h"

namespace vantrel {
namespace {

/// The player 1001 has 120 soldiers at home (and others), and 30 in his bunker.
class UnitSendServerTest : public GameServerFixture {
protected:
    static constexpr int32_t Soldier = 1;
    static constexpr int32_t Done = -1;

    UnitSendServerTest() { SignIn(); }

    static Ref<UnitSendInput> To(int64_t target) {
        const auto input = New<UnitSendInput>();
        input->OwnerUserId = AppModel::UserId();
        input->TargetUserId = target;
        return input;
    }
    static Ref<UnitSendInput> Army(int64_t target, TroopsOrderId order, int64_t count) {
        const auto input = To(target);
        input->TroopsPayload = New<TroopsPayload>();
        input->TroopsPayload->Order = order;
        input->TroopsPayload->Troops = Troops::From(Soldier, count);
        return input;
    }
    static Ref<UnitSendInput> Caravan(int64_t target, const Ref<Resources>& load) {
        const auto input = To(target);
        input->TradingPayload = New<TradingPayload>();
        input->TradingPayload->Resources = load;
        return input;
    }
    /// Gives what it was refused with, or nothing.
    static String Send(const Ref<UnitSendInput>& input) {
        const auto fault = Run(New<UnitSendCmd>(input)->DisableErrorPopup())->Response()->FaultDto;
        return fault ? fault->Message : String("");
    }

    /// "120 at home; 1 to 1002 with 20, forward"
    static String Describe(const UserGameData& data) {
        auto parts = List<String>{Format("{0} at home", data.TroopsData->Troops->Get(Soldier))};
        for (const auto& unit : data.WorldData->Units) {
            const char* state = unit->StateMovingForward   ? "forward"
                                : unit->StateMovingBack    ? "back"
                                : unit->StatePendingArrival ? "waiting"
                                                            : "there";
            const int64_t count = unit->TroopsPayload ? unit->TroopsPayload->Troops->Get(Soldier) : 0;
            parts.Add(Format("{0} to {1} with {2}, {3}", unit->UnitId, unit->TargetUserId, count, state));
        }
        return String::Join("; ", parts);
    }
    static String State() { return Describe(*AppModel::ReadUser().RawGameData()); }
    String StateOnServer() const { return Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData); }

    const TestFolder folder;
};

TEST_F(UnitSendServerTest, TroopsLeaveWhenTheServerHasAcceptedThem) {
    EXPECT_EQ(Send(Army(1002, TroopsOrderId::Attack, 20)), "");
    EXPECT_EQ(State(), "100 at home; 1 to 1002 with 20, forward");
    EXPECT_EQ(StateOnServer(), State());

    // Refused by the server, or by the client itself.
    const auto before = State();
    EXPECT_NE(Send(Army(1003, TroopsOrderId::Attack, 1000)), "");
    server.Post("faults", R"([{"Method": "SendUnit", "Code": 5}])");
    EXPECT_NE(Send(Army(1003, TroopsOrderId::Attack, 20)), "");
    EXPECT_EQ(Send(Army(1003, TroopsOrderId::Attack, 0)), "Troops should be set");
    EXPECT_EQ(State(), before);

    EXPECT_EQ(Send(Army(1003, TroopsOrderId::Robbery, 100)), "");
    EXPECT_EQ(State(), "0 at home; 1 to 1002 with 20, forward; 2 to 1003 with 100, forward");
    EXPECT_EQ(StateOnServer(), State());
    EXPECT_EQ(AppModel::ReadUser().Units().RobberyCounter(), 9);
}

}
}
