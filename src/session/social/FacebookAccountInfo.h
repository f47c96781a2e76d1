#pragma once

#include "base/DateTime.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

// What the network tells of the player, as it writes it.

class FacebookPictureData : public Object {
    VANTREL_OBJECT(FacebookPictureData)
    String Url;
    bool IsSilhouette = false;
};

class FacebookPicture : public Object {
    VANTREL_OBJECT(FacebookPicture)
    Ref<FacebookPictureData> Data;
};

class FacebookPermission : public Object {
    VANTREL_OBJECT(FacebookPermission)
    String Name;
    String Status;

    bool IsGranted() const noexcept { return Status == "granted"; }
};

/// What the player allows the game to see and do.
class FacebookPermissions : public Object {
    VANTREL_OBJECT(FacebookPermissions)
    List<Ref<FacebookPermission>> Data;

    bool HasPermission(const String& key) const;
    /// The names of the granted ones, in lower case.
    List<String> GetPermissionsList() const;
    /// Notes these as granted, if anything is known of the player's permissions.
    void Append(const List<String>& permissions);
};

class FacebookApplication : public Object {
    VANTREL_OBJECT(FacebookApplication)
    int64_t Id = 0;
    String Name;
    String Namespace;
};

/// An invitation or a gift that waits for the player in the network.
class FacebookRequest : public Object {
    VANTREL_OBJECT(FacebookRequest)
    String Id;
    String CreationTimeStr;
    /// The game's own text, made by the sender.
    String Data;
    String Message;
    Ref<FacebookNote> To;
    Ref<FacebookNote> From;
    Ref<FacebookApplication> Application;

    /// Not set when it can't be read.
    DateTime CreationTime() const;
};

class FacebookRequests : public Object {
    VANTREL_OBJECT(FacebookRequests)
    List<Ref<FacebookRequest>> Data;

    /// Those whose data has one of these in it.
    List<Ref<FacebookRequest>> GetByContainsData(std::initializer_list<const char*> parts) const;
};

class FacebookAccountInfo : public Object {
    VANTREL_OBJECT(FacebookAccountInfo)
    int64_t Id = 0;
    String Name;
    String Email;
    String FirstName;
    String SecondName;
    String Locale;
    String LinkToProfile;
    int32_t TimeZone = 0;
    String Gender;
    Ref<FacebookPicture> Picture;
    Ref<FacebookPermissions> Permissions;
    Ref<FacebookRequests> Requests;
};

class FacebookNotes : public Object {
    VANTREL_OBJECT(FacebookNotes)
    List<Ref<FacebookNote>> Data;
};

}
