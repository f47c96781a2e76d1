/*
 * Changes the player's character through the game server and compares the player before and after
 * as one line of text. The fixture prepares both sides: the server's state gets the needed item
 * before sign-in, and the client's configuration gets the characters afterwards. `Become` gives
 * the error code of an attempt, or `Done`, so refusals, server failures and success are all read
 * in the same way.
 */
#include "base/Clone.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/config/StaticCharacterData.h"
#include "model/config/StaticData.h"
#include "model/market/BlackMarketWrapper.h"
#include "model/market/UserBlackMarketData.h"
#include "model/player/Resources.h"
#include "model/player/UserAccount.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/CharacterCommands.h"
#include "model/sector/CharacterWrapper.h"
#include "model/sector/Sector.h"
#include "model/sector/SectorWrapper.h"
#include "net/ErrorCode.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

/// Avatar 1 fits character 1, and avatar 2 fits character 2. No avatar fits character 5. The player has an item to
/// change the character, but hasn't selected a character yet.
class CharacterServerTest : public GameServerFixture {
protected:
    CharacterServerTest() {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        // The item must be in the server's state before `SignIn`, because the client loads the
        // player from there.
        player->GameData->BlackMarketData->BoxesItems.Set(902, FromNames<BmiBox>(R"({"Count":1})"));
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignIn();
        // A changed copy becomes the current configuration, so everything but the character data
        // stays as it was.
        const auto configuration = Clone(StaticData::Current());
        configuration->CharacterData = FromNames<StaticCharacterData>(
            R"({"Characters":[
                    {"Id":1,"TroopsAttackBonus":{"7":5}},{"Id":2,"Price":{"GoldMoney":10},"TroopsAttackBonus":{"7":8}},
                    {"Id":5},{"Id":4,"Price":{"GoldMoney":99999}}]})");
        StaticData::SetCurrent(configuration, {});
        AppModel::EditUser().Sector().SetAvatar("1");
    }

    static int32_t Become(int32_t characterId) { return Do(New<SetRaceAndGenderCmd>(characterId)); }
    /// Returns the player's character, such as "2 with avatar 2, stronger by 8, items 0, gold 490".
    static String Player() {
        const auto user = AppModel::ReadUser();
        return Format("{0} with avatar {1}, stronger by {2}, items {3}, gold {4}", user.Character().CharacterTypeId(),
                      user.Sector().Avatar(), user.Character().GetAttackBonus(7), user.BlackMarket().GetItemsCount(902),
                      user.RawGameData()->Account->Resources->GoldMoney);
    }
};

TEST_F(CharacterServerTest, ANewCharacterTakesAnItemAndAFittingAvatar) {
    constexpr auto NoItem = static_cast<int32_t>(ErrorCode::Sector_NoItemToSelectCharacter);
    const auto before = Player();
    // Character 0 means that none is selected. The bonus is already 5, the same as that of
    // character 1, which fits avatar 1.
    EXPECT_EQ(before, "0 with avatar 1, stronger by 5, items 1, gold 500");
    EXPECT_EQ(Become(77), static_cast<int32_t>(ErrorCode::Unknown));
    EXPECT_EQ(Become(5), static_cast<int32_t>(ErrorCode::Unknown));  // No avatar fits this character.
    EXPECT_EQ(Become(4), static_cast<int32_t>(ErrorCode::Generic_NotEnoughResources));
    // The next request fails with code 5, and the player must then look as before. The fault is
    // used up by this one attempt, so the same call succeeds below.
    server.Post("faults", R"([{"Code": 5}])");
    EXPECT_EQ(Become(2), 5);
    EXPECT_EQ(Player(), before);

    EXPECT_EQ(Become(2), Done);
    EXPECT_EQ(Player(), "2 with avatar 2, stronger by 8, items 0, gold 490");
    // Character 1 has no price, so the used item is the only thing missing.
    EXPECT_EQ(Become(1), NoItem);
}

}
}
