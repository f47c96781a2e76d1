/*
 * Maps the members of Facebook's data types to the field names in its JSON, and answers queries on
 * the parsed lists of permissions and requests. The lists can be null, so each query checks for
 * this first. `Append` changes the permissions on the client only; `HasPermission` and
 * `GetPermissionsList` then see the new entries.
 */
#include "session/social/FacebookAccountInfo.h"

#include "base/Register.h"

namespace vantrel {

// The text in each `FIELD` is the name in Facebook's JSON and can differ from the member:
// `SecondName` is filled from "last_name".
VANTREL_TYPE(FacebookPictureData, Object,
    FIELD(Url, "url"),
    FIELD(IsSilhouette, "is_silhouette"))
VANTREL_TYPE(FacebookPicture, Object,
    FIELD(Data, "data"))
VANTREL_TYPE(FacebookPermission, Object,
    FIELD(Name, "permission"),
    FIELD(Status, "status"))
VANTREL_TYPE(FacebookPermissions, Object,
    FIELD(Data, "data"))
VANTREL_TYPE(FacebookApplication, Object,
    FIELD(Id, "id"),
    FIELD(Name, "name"),
    FIELD(Namespace, "namespace"))
VANTREL_TYPE(FacebookRequest, Object,
    FIELD(Id, "id"),
    FIELD(CreationTimeStr, "created_time"),
    FIELD(Data, "data"),
    FIELD(Message, "message"),
    FIELD(To, "to"),
    FIELD(From, "from"),
    FIELD(Application, "application"))
VANTREL_TYPE(FacebookRequests, Object,
    FIELD(Data, "data"))
VANTREL_TYPE(FacebookAccountInfo, Object,
    FIELD(Id, "id"),
    FIELD(Name, "name"),
    FIELD(Email, "email"),
    FIELD(FirstName, "first_name"),
    FIELD(SecondName, "last_name"),
    FIELD(Locale, "locale"),
    FIELD(LinkToProfile, "link"),
    FIELD(TimeZone, "timezone"),
    FIELD(Gender, "gender"),
    FIELD(Picture, "picture"),
    FIELD(Permissions, "permissions"),
    FIELD(Requests, "apprequests"))
VANTREL_TYPE(FacebookNotes, Object,
    FIELD(Data, "data"))

bool FacebookPermissions::HasPermission(const String& key) const {
    if (String::IsNullOrEmpty(key) || !Data) return false;
    // The first entry with this name decides. An entry alone isn't enough, because its status can
    // be other than "granted".
    const auto permission = Data.FirstOrDefault([&](const auto& each) { return each->Name == key; });
    return permission && permission->IsGranted();
}

List<String> FacebookPermissions::GetPermissionsList() const {
    if (!Data) return List<String>::New();
    return Data.Where(&FacebookPermission::IsGranted).Select([](const auto& each) { return each->Name.ToLower(); });
}

/// When the game loads the permissions, Facebook's list will contain the new ones too.
void FacebookPermissions::Append(const List<String>& permissions) {
    if (!permissions || Data.IsNullOrEmpty()) return;
    for (const auto& name : permissions) {
        // A name that occurs twice in `permissions` is added once, because the second pass finds
        // it granted here.
        if (HasPermission(name)) continue;
        // Remove the old entry, which says that the permission was refused.
        Data.RemoveAll([&](const auto& each) { return each->Name == name; });
        auto granted = New<FacebookPermission>();
        granted->Name = name;
        // `IsGranted()` compares with exactly this text.
        granted->Status = "granted";
        Data.Add(granted);
    }
}

DateTime FacebookRequest::CreationTime() const {
    DateTime time;
    DateTime::TryParse(CreationTimeStr.ViewOrEmpty(), time);
    return time;
}

List<Ref<FacebookRequest>> FacebookRequests::GetByContainsData(std::initializer_list<const char*> parts) const {
    if (!Data) return List<Ref<FacebookRequest>>::New();
    return Data.Where([&](const auto& request) {
        // One match is enough: with the parts "gift" and "invite", the data "gift_7" matches.
        // Without parts, no request matches.
        return std::ranges::any_of(parts, [&](const char* part) {
            return request->Data.ViewOrEmpty().find(part) != std::string_view::npos;
        });
    });
}

}
