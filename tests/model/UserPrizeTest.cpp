/*
 * Checks how prizes are merged, subtracted and scaled, and when one counts as empty. Cases are
 * JSON texts: Prize parses them, and Text turns a prize back into a string, so one comparison
 * covers the whole prize. Expected values take the same way through both, which keeps differences
 * in spelling out of the comparison.
 */
#include "model/player/UserPrize.h"

#include "model/army/Troops.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/heroes/EffectInfo.h"
#include "model/player/Resources.h"
#include "support/FromNames.h"

namespace vantrel {
namespace {

Ref<UserPrize> Prize(const char* json) { return FromNames<UserPrize>(json); }

/// Returns the members of a prize that differ from an empty prize.
std::string Text(const Ref<UserPrize>& prize) { return std::string(ToNames(prize).View()); }

struct Sum {
    const char* a;
    const char* b;
    const char* result;
};

TEST(UserPrize, Merges) {
    // Lists are joined with their duplicates, and amounts with the same key are added: effect 3
    // gets 100 + 60 = 160 seconds. The zero and negative amounts on the right, such as SkillPoints
    // -3, leave no trace in the result.
    const Sum cases[] = {
        {R"({"Experience":100,"ArtifactTypes":[5]})", R"({"Experience":50,"ArtifactTypes":[5,7]})",
         R"({"Experience":150,"ArtifactTypes":[5,5,7]})"},
        {R"({"EffectInfos":[{"TypeId":3,"TimeSeconds":100}]})",
         R"({"EffectInfos":[{"TypeId":3,"TimeSeconds":60},{"TypeId":4,"TimeSeconds":1}]})",
         R"({"EffectInfos":[{"TypeId":3,"TimeSeconds":160},{"TypeId":4,"TimeSeconds":1}]})"},
        {R"({})", R"({"WisdomPoints":10,"Dust":5,"SkillPoints":-3})", R"({"WisdomPoints":10,"Dust":5})"},
        {R"({"BlackMarketItems":{"1":2}})", R"({"BlackMarketItems":{"1":3,"2":1}})",
         R"({"BlackMarketItems":{"1":5,"2":1}})"},
        {R"({"Resources":{"Money":1}})", R"({"Resources":{"Money":2,"Uranium":-1}})", R"({"Resources":{"Money":1}})"},
        {R"({"Troops":{"CountByType":{"1":2}}})", R"({"Troops":{"CountByType":{"1":3,"2":0}}})",
         R"({"Troops":{"CountByType":{"1":5}}})"},
        {R"({})", R"({"AllianceTacticsBonuses":{"BuffsCount":1,"MaxDebuffsNumber":3}})",
         R"({"AllianceTacticsBonuses":{"BuffsCount":1,"MaxDebuffsNumber":3}})"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.result);
        const auto a = Prize(each.a), b = Prize(each.b);
        EXPECT_EQ(Text(a->Merge(b)), Text(Prize(each.result)));
        // Merge must build a new prize and leave both operands as they were.
        EXPECT_EQ(Text(a), Text(Prize(each.a)));
        EXPECT_EQ(Text(b), Text(Prize(each.b)));
    }
    EXPECT_FALSE(UserPrize::Merge(nullptr, nullptr));
    EXPECT_EQ(UserPrize::Merge(nullptr, Prize(R"({"Experience":1})"))->Experience, 1);
}

TEST(UserPrize, Subtracts) {
    // Members treat a shortfall differently. Experience 50 - 80 is dropped, while Dust 5 - 8 stays
    // as -3. Items and troops that reach zero or less disappear, and a single artifact 1 on the
    // right removes both from the left.
    const Sum cases[] = {
        {R"({"Experience":50,"Dust":5})", R"({"Experience":80,"Dust":8})", R"({"Dust":-3})"},
        {R"({"BlackMarketItems":{"7":2,"8":1,"9":1}})", R"({"BlackMarketItems":{"7":2,"9":5}})",
         R"({"BlackMarketItems":{"8":1}})"},
        {R"({"ArtifactTypes":[1,2,1]})", R"({"ArtifactTypes":[1]})", R"({"ArtifactTypes":[2]})"},
        {R"({"Troops":{"CountByType":{"1":2,"2":9}}})", R"({"Troops":{"CountByType":{"1":3,"2":1,"3":1}}})",
         R"({"Troops":{"CountByType":{"2":8}}})"},
        {R"({"Resources":{"Money":1}})", R"({"Resources":{"Money":3}})", R"({"Resources":{"Money":-2}})"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Text(Prize(each.a)->Subtract(Prize(each.b))), Text(Prize(each.result))) << each.result;
    EXPECT_FALSE(Prize("{}")->Subtract(nullptr));
}

TEST(UserPrize, Scales) {
    const auto half =
        Prize(
            R"({"SkillPoints":5,"ArtifactTypes":[1,2,3],"WisdomPoints":5,"BlackMarketItems":{"7":1,"8":4},
                "Troops":{"CountByType":{"1":3,"2":1}},"EffectInfos":[{"TimeSeconds":3}]})")
            ->Scale(0.5);
    // WisdomPoints round halves to the even number: 2.5 becomes 2 here, and 3.5 becomes 4 below.
    // Troops are cut off instead, so 1.5 becomes 1 and 0.5 removes the entry. Seconds keep their
    // fraction.
    EXPECT_EQ(
        Text(half),
        Text(Prize(
            R"({"SkillPoints":2,"ArtifactTypes":[1,2],"WisdomPoints":2,"BlackMarketItems":{"8":2},
                "Troops":{"CountByType":{"1":1}},"EffectInfos":[{"TimeSeconds":1.5}]})")));
    EXPECT_EQ(Prize(R"({"WisdomPoints":7})")->Scale(0.5)->WisdomPoints, 4);
}

TEST(UserPrize, IsEmptyWhenThereIsNothingToReceive) {
    for (const char* json : {"{}", R"({"BonusMiniGameCoin":10})", R"({"Resources":{"Money":0.5}})",
                             R"({"Mobilizers":0,"DragonPoints":-1})", R"({"AllianceCitySkinTypeId":3})"})
        EXPECT_TRUE(Prize(json)->IsEmpty()) << json;
    // For some members presence alone decides: an empty DragonResources or an effect without data
    // is already something. Mobilizers count even at -1, but not at 0.
    for (const char* json :
         {R"({"DragonResources":{}})", R"({"Mobilizers":-1})", R"({"AllianceTacticsBonuses":{"MaxDebuffsNumber":0}})",
          R"({"EffectInfos":[{}]})", R"({"Resources":{"Money":1}})"})
        EXPECT_FALSE(Prize(json)->IsEmpty()) << json;
}

}
}
