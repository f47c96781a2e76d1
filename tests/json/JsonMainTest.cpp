#include "json/JsonMain.h"

#include "base/Dictionary.h"
#include "base/List.h"
#include "base/Register.h"

namespace vantrel {
namespace {

class PointDto : public Object {
    VANTREL_OBJECT(PointDto)
    int32_t X = 0;
    int32_t Y = 5;
};
VANTREL_TYPE(PointDto, Object, "Test.PointDto", FIELD(X, "x"), FIELD(Y, "y"))

template <class T>
class RequestDto : public Object {
    VANTREL_OBJECT(RequestDto)
    int64_t Time = 0;
    Held<T> Input{};
};
VANTREL_TEMPLATE_TYPE((class T), RequestDto, (T), Object, "Test.RequestDto",
    FIELD(Time, "t"),
    FIELD(Input, "o"))

TEST(JsonMain, ClassTemplatesHaveATableForEachUse) {
    auto request = New<RequestDto<PointDto>>();
    request->Input = New<PointDto>();
    EXPECT_EQ(JsonMain::ToJsonStr(request), R"({"t":0,"o":{"x":0,"y":5}})");
    const auto list = JsonMain::FromJsonStr<RequestDto<List<int32_t>>>(R"({"o":[1,2]})");
    EXPECT_EQ(list->Input.Count(), 2);
    EXPECT_EQ(list->ToString(), "Test.RequestDto");
}

TEST(JsonMain, First) {
    auto p = JsonMain::FromJsonStr<PointDto>(R"({"x":3,"z":{"a":[1,2]}})");
    EXPECT_EQ(p->X, 3);
    EXPECT_EQ(JsonMain::ToJsonStr(p), R"({"x":3,"y":5})");
    EXPECT_EQ(JsonMain::ToJsonStr(JsonMain::FromJsonStr<List<Ref<PointDto>>>("[{},null]")), R"([{"x":0,"y":5},null])");
}

}
}
