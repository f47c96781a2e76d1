#pragma once

#include "base/DateTime.h"
#include "session/social/FriendNotes.h"

namespace vantrel {

// Data about the player in Facebook's format.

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

/// The permissions that the player has given to the game.
class FacebookPermissions : public Object {
    VANTREL_OBJECT(FacebookPermissions)
    List<Ref<FacebookPermission>> Data;

    bool HasPermission(const String& key) const;
    /// Returns the names of the granted permissions in lower case.
    List<String> GetPermissionsList() const;
    /// Marks permissions as granted, after the player has given them to the game. Does nothing if the game hasn't
    /// loaded the player's permissions from Facebook yet.
    void Append(const List<String>& permissions);
};

class FacebookApplication : public Object {
    VANTREL_OBJECT(FacebookApplication)
    int64_t Id = 0;
    String Name;
    String Namespace;
};

/// An invitation or gift that the player has received on Facebook.
class FacebookRequest : public Object {
    VANTREL_OBJECT(FacebookRequest)
    String Id;
    String CreationTimeStr;
    /// Data that the sender's game has added to the request.
    String Data;
    String Message;
    Ref<FacebookNote> To;
    Ref<FacebookNote> From;
    Ref<FacebookApplication> Application;

    /// Returns the time at which the request was sent, or the default date if the text can't be parsed.
    DateTime CreationTime() const;
};

class FacebookRequests : public Object {
    VANTREL_OBJECT(FacebookRequests)
    List<Ref<FacebookRequest>> Data;

    /// Returns the requests whose data contains at least one of these texts.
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
