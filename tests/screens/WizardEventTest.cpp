
#include "model/quests/QuestState.h"
#include "screens/wizard/WizardEvent.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using Kind = WizardConditionKind;

/// The player has level 7, has completed two tutorials and the fluent quest 101.
class WizardEventTest : public PlayerFixture {
protected:
    WizardEventTest() {
        Configure(R"("SceneObjectTypes":[{"Id":12}])");
        SignIn(
            R"({"Account":{"Level":7},
                "QuestData":{
                    "WizardData":{"CompletedWizards":[1,8]},"FluentData":{"CompletedQuestIds":[101]},
                    "OpenedStates":[{"QuestId":5,"PrototypeId":411,"StateId":9}]}})");
    }
    static Ref<WizardCondition> Leaf(List<int32_t> parts, List<int32_t> options = nullptr) {
        const auto leaf = New<WizardCondition>();
        leaf->Parts = parts;
        leaf->Options = options;
        return leaf;
    }
    static Ref<WizardCondition> Of(Kind kind, List<Ref<WizardCondition>> children) {
        const auto node = New<WizardCondition>();
        node->Kind = kind;
        node->Children = children;
        return node;
    }
    bool Applies(const Ref<WizardCondition>& condition) {
        return WizardCondition::Applies(condition, AppModel::ReadUser(), event);
    }
    /// Returns true if the condition applies after the player has opened or closed the world map.
    bool AppliesToMap(const Ref<WizardCondition>& condition, bool isShown) {
        event.MakeMap(isShown, false);
        return Applies(condition);
    }

    WizardManager::Event event;
};

TEST_F(WizardEventTest, ALeafComparesAsManyPartsAsItHas) {
    event.MakeMap(true, false);
    EXPECT_TRUE(Applies(Leaf({10})));
    EXPECT_TRUE(Applies(Leaf({10, 1, 0})));
    EXPECT_FALSE(Applies(Leaf({10, 1, 0, 0})));
    EXPECT_FALSE(Applies(Leaf({10, 1}, {0, 1})));  // With the option 1, the numbers must differ.
    EXPECT_TRUE(Applies(Leaf({10, 0}, {0, 1})));
    EXPECT_TRUE(Applies(Leaf({10, 7, 0}, {0, 2})));  // the option 2 ignores this part
    EXPECT_FALSE(Applies(New<WizardCondition>()));
    EXPECT_FALSE(Applies(nullptr));
    event.Reset();
    EXPECT_FALSE(Applies(Leaf({-1})));
}

TEST_F(WizardEventTest, AllPartsMayApplyOneAfterTheOtherAndDoSoOnce) {
    const auto both = Of(Kind::All, {Leaf({10, 1}), Of(Kind::Any, {Leaf({9}), Leaf({10, 0})})});
    EXPECT_FALSE(AppliesToMap(both, true));
    EXPECT_FALSE(AppliesToMap(both, true));
    EXPECT_TRUE(AppliesToMap(both, false));
    EXPECT_FALSE(AppliesToMap(both, false));  // The condition has begun again.
    WizardCondition::ResetConditionStates(both);
    EXPECT_FALSE(AppliesToMap(both, true));
    EXPECT_FALSE(Applies(Of(Kind::All, {})));
}

TEST_F(WizardEventTest, TheInitialEventAsksForThePlayersState) {
    event.MakeInitial();
    struct {
        List<int32_t> Parts;
        bool Applies;
    } const cases[] = {
        {{18, 7}, true},                               // the player's level
        {{18, 8}, false},     {{14, 8}, true},         // a tutorial that the player has completed
        {{14, 9}, false},     {{8, 200101, 9}, true},  // a quest that the server has removed
        {{8, 200102}, false}, {{8, 411, 9}, true},     // a quest that still exists
        {{0, 12, 0}, true},                            // a technology that the player hasn't researched
        {{0, 12, 1}, false},  {{17, 0}, true},         // The player has no alliance.
        {{25, 3}, false},                              // Without an alliance, conditions about rights never apply.
        {{32, -1}, false},                             // Generals are disabled.
        {{9}, false},                                  // This is an event, not a state.
    };
    for (const auto& each : cases)
        EXPECT_EQ(Applies(Leaf(each.Parts)), each.Applies) << JsonMain::ToJsonStr(each.Parts).CStr();
}

TEST_F(WizardEventTest, QuestsThatWereDoneBeforeNeitherOpenNorComplete) {
    const auto quest = New<QuestState>();
    quest->PrototypeId = 410;
    event.Make(quest);
    EXPECT_TRUE(Applies(Leaf({6, 410})));
    quest->StateId = QuestStateId::Completed;
    EXPECT_TRUE(Applies(Leaf({7, 410})));
    quest->QuestId = 101;
    EXPECT_FALSE(Applies(Leaf({7, 410})));
    EXPECT_TRUE(Applies(Leaf({12, 410})));
}

}
}
