/*
 * Checks that the client and the sandbox server compute the same result for research and healing
 * commands. The constructor prepares the player on the server, signs in, and then installs a small
 * configuration. The test runs one command after another on that state. After each, it compares a
 * JSON description of the client's data with one of the data stored on the server.
 */
#include "base/Clone.h"
#include "base/text/Format.h"
#include "json/JsonMain.h"
#include "model/army/HospitalCommands.h"
#include "model/army/TroopsTypeId.h"
#include "model/army/UserHospitalData.h"
#include "model/army/UserTroopsData.h"
#include "model/config/SceneObjectType.h"
#include "model/config/StaticDragonAbilitiesData.h"
#include "model/config/StaticSkillData.h"
#include "model/config/StaticUserLevelData.h"
#include "model/heroes/AbilityCommands.h"
#include "model/heroes/SkillCommands.h"
#include "model/heroes/StaticWisdomSkillsData.h"
#include "model/heroes/UserDragonData.h"
#include "model/heroes/UserSkillData.h"
#include "model/heroes/UserWisdomSkillsData.h"
#include "model/heroes/WisdomCommands.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/settings/HeroSettings.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"
#include "support/SteppedClock.h"

namespace vantrel {
namespace {

template <class T>
Ref<T> Parse(const char* json) {
    return FromNames<T>(json);
}

/// Returns the data of the dragon, the skills, the hospital and the wisdom skills as JSON.
String Describe(const UserGameData& data) {
    // Compares whole records as text, so a difference in any field that is written to JSON shows
    // up, not just in the fields a command is known to change.
    return Format("{0}\n{1}\n{2}\n{3}\n{4}", JsonMain::ToJsonStr(data.DragonData->Abilities),
                  JsonMain::ToJsonStr(data.SkillData), JsonMain::ToJsonStr(data.TroopsData->HealingTroops),
                  JsonMain::ToJsonStr(data.HospitalData), JsonMain::ToJsonStr(data.WisdomSkillsData));
}

class HeroResearchServerTest : public GameServerFixture {
protected:
    // The order matters: the player has to be on the server before SignIn fetches it, and the
    // configuration is replaced only after signing in. The clock is already installed, since
    // members are initialized before this body runs.
    HeroResearchServerTest() {
        const auto player = JsonMain::FromJsonStr<User>(server.Get("state.wire"));
        auto& data = *player->GameData;
        data.DragonData = Parse<UserDragonData>(
            R"({"DragonPoints":50,"Resources":{},"Abilities":[{"TypeId":1,"ConstructionInfo":{"Level":1}}]})");
        data.SkillData = Parse<UserSkillData>(R"({"SkillPoints":3,"Skills":[]})");
        data.HospitalData =
            Parse<UserHospitalData>(R"({"ResurrectionKits":[{"LossesType":1,"Losses":{"CountByType":{"1":20}}}]})");
        // The date is relative to the player's own time, so the kit can still be used whenever the
        // test runs.
        data.HospitalData->ResurrectionKits[0]->ExpirationDate = data.NormalizationTime.AddDays(1);
        data.WisdomSkillsData =
            Parse<UserWisdomSkillsData>(R"({"CurrentWisdomLevel":1,"ActiveWisdomSkills":[{"Id":1}]})");
        server.Post("state.wire", std::string(JsonMain::ToJsonStr(player)));
        SignIn({SignInParameter<DragonSettings>("ds", R"({"Enabled":true})"), "wisdom_skills",
                "hospital_healing_enabled", "hospital_MaxHealingQueueSize:2"});

        // The current configuration is copied and then replaced as a whole, so the shared one
        // isn't modified.
        const auto configuration = Clone(StaticData::Current());
        // The first entry of LevelInfos belongs to level 1, which the dragon already has. The
        // improvement uses the second one and costs 10 of the 50 dragon points.
        configuration->DragonAbilitiesData = Parse<StaticDragonAbilitiesData>(
            R"({"AbilityTypes":[
                    {"Id":1,"LevelInfos":[{},{"ImprovementSeconds":60,"ImprovementPrice":{"DragonPoints":10}}]}]})");
        configuration->SkillData =
            Parse<StaticSkillData>(R"({"SkillTypes":[{"Id":1,"LevelInfos":[{"ImprovementSeconds":60}]}]})");
        configuration->WisdomSkillsData =
            Parse<StaticWisdomSkillsData>(R"({"WisdomSkillTree":{"1":{"Skills":[{"Id":1},{"Id":2}]}}})");
        StaticData::SetCurrent(configuration, {});
    }

    const Using<SteppedClock> clock{New<SteppedClock>()};  // The server's clock stands still too.
};

TEST_F(HeroResearchServerTest, TheServerDoesTheSame) {
    const auto expectDone = [this](const auto& cmd) {
        // Describe returns text, so this stays as it was while the command changes the data.
        const auto before = Describe(*AppModel::ReadUser().RawGameData());
        const auto fault = Run(cmd)->Response()->FaultDto;
        EXPECT_EQ(fault ? fault->ToString() : "", "");
        const auto after = Describe(*AppModel::ReadUser().RawGameData());
        // Without this check, a command that does nothing on either side would pass.
        EXPECT_NE(after, before);
        EXPECT_EQ(after, Describe(*JsonMain::FromJsonStr<User>(server.Get("state.wire"))->GameData));
    };
    expectDone(New<ImproveAbilityCmd>(1, false));
    expectDone(New<ImproveSkillCmd>(1));
    // Five of the 20 lost units in the resurrection kit are healed, so the kit remains with the
    // rest.
    expectDone(New<StartHealingCmd>(Troops::From(TroopsTypeId::InfantryUnit1, 5), false));
    // Skill 1 is active from the start, and skill 2 is on the same wisdom level.
    expectDone(New<ActivateWisdomSkillCmd>(2));
}

}
}
