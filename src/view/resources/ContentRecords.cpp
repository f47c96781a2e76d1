#include "view/resources/ContentRecords.h"

#include "base/Register.h"

namespace vantrel {

VANTREL_TYPE(ContentProvider, EngineAsset, FIELD(Sprites))

String ContentProvider::GetPath(ContentType contentType, const String& spriteName) const {
    const auto* paths = Sprites ? Sprites.Find(contentType) : nullptr;
    if (!paths || paths->IsNullOrEmpty()) return nullptr;
    const auto found = paths->FirstOrDefault([&](const String& path) {
        const auto text = path.View();
        return text.substr(text.rfind('/') + 1) == spriteName.View();
    });
    if (!found.IsNull()) return found;
    // The icon isn't listed. Assume that it is in the same folder as the first icon of this type.
    const auto& first = paths->First();
    return first.Substring(0, first.LastIndexOf("/") + 1) + spriteName;
}

}
