// Feeds random texts to the JSON reader. The reader must either throw an `Exception` or return an object. If this
// object is written and read again, it must not change.
//
//     cmake --preset fuzz && ninja -C build/fuzz fuzz_json
//     build/fuzz/fuzz_json -max_len=2048 -dict=fuzz/json.dict FOLDER
#include <cstdio>
#include <cstdlib>

#include "base/DateTime.h"
#include "base/Dictionary.h"
#include "base/Exception.h"
#include "base/Guid.h"
#include "base/List.h"
#include "base/Register.h"
#include "json/JsonMain.h"

namespace vantrel::fuzz {

VANTREL_FLAGS(Layers, int32_t, None = 0, Ground = 1, Air = 2)

class AllKinds : public Object {
    VANTREL_OBJECT(AllKinds)
    bool Bool = false;
    char16_t Char = u'a';
    int16_t Int16 = 0;
    uint8_t UInt8 = 0;
    int32_t Int32 = 0;
    int64_t Int64 = 0;
    uint64_t UInt64 = 0;
    float Float = 0;
    double Double = 0;
    String Text;
    DateTime Date;
    TimeSpan Span;
    vantrel::Guid Guid;
    fuzz::Layers Layers = {};
    std::optional<int32_t> Optional;
    List<uint8_t> Bytes;
    // `List`, `Objects` and `Child` hold the type itself, so a single input can nest objects and
    // combine the other kinds of fields on several levels.
    List<Ref<AllKinds>> List;
    Dictionary<int32_t, double> Numbers;
    Dictionary<String, Ref<AllKinds>> Objects;
    Ref<AllKinds> Child;

    String Computed() const { return _computed; }
    void SetComputed(String text) { _computed = text; }

private:
    String _computed;
};
VANTREL_TYPE(AllKinds, Object,
    FIELD(Bool, "b"), FIELD(Char, "c"), FIELD(Int16, "s"), FIELD(UInt8, "y"), FIELD(Int32, "i"), FIELD(Int64, "l"),
    FIELD(UInt64, "u"), FIELD(Float, "f"), FIELD(Double, "d"), FIELD(Text, "t"), FIELD(Date, "dt"), FIELD(Span, "ts"),
    FIELD(Guid, "g"), FIELD(Layers, "e"), FIELD(Optional, "o"), FIELD(Bytes, "by"), FIELD(List, "li"),
    FIELD(Numbers, "n"), FIELD(Objects, "ob"), FIELD(Child, "ch"), COMPUTED(Computed, "computed"))

}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace vantrel;
    using fuzz::AllKinds;
    Ref<AllKinds> read;
    try {
        // The fuzzer's data doesn't end with a null character, so its size must go along with it.
        read = JsonMain::FromJsonStr<AllKinds>(std::string_view(reinterpret_cast<const char*>(data), size));
    } catch (const Exception&) {
        // Refusing a text is a correct result. Only `Exception` is caught, so anything else that
        // is thrown ends the run and is reported.
        return 0;
    }
    // The input itself is no measure, because it may contain spaces, for example, that the writer
    // leaves out. The first written text is therefore what the second one must equal.
    const auto text = JsonMain::ToJsonStr(read);
    // Stands outside the `try` block on purpose: if the reader refuses a text that the writer has
    // made, the exception ends the run as a finding.
    const auto again = JsonMain::ToJsonStr(JsonMain::FromJsonStr<AllKinds>(text));
    if (again != text) {
        std::fprintf(stderr, "%s\n%s\n", text.CStr(), again.CStr());
        // libFuzzer treats the abort as a crash and stores the input that led to it.
        std::abort();
    }
    return 0;
}
