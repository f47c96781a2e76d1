#include "model/player/UserPrize.h"

#include "json/JsonMain.h"
#include "model/config/AllianceTacticsBonuses.h"
#include "model/heroes/EffectInfo.h"
#include "model/player/Resources.h"
#include "model/sector/Troops.h"

namespace vantrel {
namespace {

Ref<UserPrize> Prize(const char* json) { return JsonMain::FromJsonStr<UserPrize>(String(json)); }

/// What differs from an empty prize, as the wire shows it.
std::string Text(const Ref<UserPrize>& prize) { return std::string(JsonMain::ToJsonStr(prize).View()); }

struct Sum {
    const char* a;
    const char* b;
    const char* result;
};

TEST(UserPrize, Merges) {
    const Sum cases[] = {
        {R"({"e":100,"a":[5]})", R"({"e":50,"a":[5,7]})", R"({"e":150,"a":[5,5,7]})"},
        {R"({"ed":[{"e":3,"d":100}]})", R"({"ed":[{"e":3,"d":60},{"e":4,"d":1}]})",
         R"({"ed":[{"e":3,"d":160},{"e":4,"d":1}]})"},
        {R"({})", R"({"wp":10,"du":5,"s":-3})", R"({"wp":10,"du":5})"},
        {R"({"b":{"1":2}})", R"({"b":{"1":3,"2":1}})", R"({"b":{"1":5,"2":1}})"},
        {R"({"r":{"m":1}})", R"({"r":{"m":2,"u":-1}})", R"({"r":{"m":1}})"},
        {R"({"t":{"t":{"1":2}}})", R"({"t":{"t":{"1":3,"2":0}}})", R"({"t":{"t":{"1":5}}})"},
        {R"({})", R"({"ab":{"b":1,"p":3}})", R"({"ab":{"b":1,"p":3}})"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.result);
        const auto a = Prize(each.a), b = Prize(each.b);
        EXPECT_EQ(Text(a->Merge(b)), Text(Prize(each.result)));
        EXPECT_EQ(Text(a), Text(Prize(each.a)));
        EXPECT_EQ(Text(b), Text(Prize(each.b)));
    }
    EXPECT_FALSE(UserPrize::Merge(nullptr, nullptr));
    EXPECT_EQ(UserPrize::Merge(nullptr, Prize(R"({"e":1})"))->Experience, 1);
}

TEST(UserPrize, Subtracts) {
    const Sum cases[] = {
        {R"({"e":50,"du":5})", R"({"e":80,"du":8})", R"({"du":-3})"},
        {R"({"b":{"7":2,"8":1,"9":1}})", R"({"b":{"7":2,"9":5}})", R"({"b":{"8":1}})"},
        {R"({"a":[1,2,1]})", R"({"a":[1]})", R"({"a":[2]})"},
        {R"({"t":{"t":{"1":2,"2":9}}})", R"({"t":{"t":{"1":3,"2":1,"3":1}}})", R"({"t":{"t":{"2":8}}})"},
        {R"({"r":{"m":1}})", R"({"r":{"m":3}})", R"({"r":{"m":-2}})"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(Text(Prize(each.a)->Subtract(Prize(each.b))), Text(Prize(each.result))) << each.result;
    EXPECT_FALSE(Prize("{}")->Subtract(nullptr));
}

TEST(UserPrize, Scales) {
    const auto half =
        Prize(R"({"s":5,"a":[1,2,3],"wp":5,"b":{"7":1,"8":4},"t":{"t":{"1":3,"2":1}},"ed":[{"d":3}]})")->Scale(0.5);
    EXPECT_EQ(Text(half), Text(Prize(R"({"s":2,"a":[1,2],"wp":2,"b":{"8":2},"t":{"t":{"1":1}},"ed":[{"d":1.5}]})")));
    EXPECT_EQ(Prize(R"({"wp":7})")->Scale(0.5)->WisdomPoints, 4);
}

TEST(UserPrize, IsEmptyWhenThereIsNothingToReceive) {
    for (const char* json : {"{}", R"({"z":10})", R"({"r":{"m":0.5}})", R"({"x":0,"p":-1})", R"({"acs":3})"})
        EXPECT_TRUE(Prize(json)->IsEmpty()) << json;
    for (const char* json : {R"({"n":{}})", R"({"x":-1})", R"({"ab":{"p":0}})", R"({"ed":[{}]})", R"({"r":{"m":1}})"})
        EXPECT_FALSE(Prize(json)->IsEmpty()) << json;
}

}
}
