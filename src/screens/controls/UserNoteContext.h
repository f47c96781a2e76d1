#pragma once

#include <optional>

#include "net/QuietRequest.h"
#include "screens/controls/AvatarContexts.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class UserContactGroupId : int32_t;

/// Leads to a player or location among the contacts, or makes it one.
class UserContactsButtonContext : public SimpleContext {
    VANTREL_OBJECT(UserContactsButtonContext)
public:
    IntProperty ContactGroupId;

    void Set(const UserReadGuard& user, int64_t id, bool isLocation);
    void OnClick();

private:
    int64_t _targetId = 0;
    bool _isLocation = false;
};

/// Who a player is: his name, place, alliance, level and portrait. It follows what is known of him.
class UserNoteContext : public RefreshableContext {
    VANTREL_OBJECT(UserNoteContext)
public:
    StringProperty SectorName;
    StringProperty MapPosX, MapPosY, MapPos;
    StringProperty AllianceName;
    /// With what that name is.
    StringProperty ExtendedAllianceName;
    /// What he is to the player.
    StringProperty Status;
    /// 0: neutral, 1: friendly, 2: hostile.
    IntProperty UserStatusIndex;
    /// Of his alliance.
    StringProperty AvatarAbr;
    // Within the level, of the player himself.
    LongProperty CurrentExperience, ExperienceForNextLevel;
    BoolProperty IsContactsAvaliable;
    BoolProperty IsCurrentUser;
    /// Nobody has one whom the player doesn't know yet, who plays in another world, or who only writes letters.
    BoolProperty HasPage;
    BoolProperty IsFavoriteUser;
    IntProperty FavUserTypeId;
    IntProperty Level;
    Child<vantrel::AvatarContext> AvatarContext;
    Child<UserContactsButtonContext> UserContactsContext;

    /// Nothing may be known of him yet.
    void Set(int64_t userId);
    /// Null for nobody.
    void Set(const Ref<const UserNote>& note);
    /// Somebody of another game world, of whom nothing more will be heard.
    void SetStatic(const Ref<const UserNote>& note, int32_t clusterId);

    /// -1 for nobody.
    int64_t UserId() const noexcept { return _userId; }
    std::optional<int32_t> ActiveVIPLevel() const noexcept { return _vipLevel; }

    void OnNoteAddClick();
    void OnAvatarClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override { Show(&user); }

private:
    void Show(const UserReadGuard* user);
    void ShowRelation(const UserReadGuard& user, const Ref<const UserNote>& note);
    void ShowAlliance(const Ref<const AllianceNote>& alliance);
    void FetchAlliance(int64_t allianceId);
    /// The player's place and alliance have other numbers here.
    void ShowStaticAvatar(const Ref<const UserNote>& note, const Ref<const AllianceNote>& alliance = nullptr);

    int64_t _userId = -1;
    Ref<const UserNote> _staticNote;
    int32_t _clusterId = 0;  // of the static note
    std::optional<int32_t> _vipLevel;
    const Ref<QuietRequest> _fetch = New<QuietRequest>();
};

/// How far the player is on his way to the next level.
class UserLevelControlContext : public RefreshableContext {
    VANTREL_OBJECT(UserLevelControlContext)
    /// Levels are sold now.
    BoolProperty IsLevelUpAvailable;
    FloatProperty LevelProgress;
    StringProperty Experience;

    void OnBuyLevelUp();
    void OnOpenLevelsInfo();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override;
};

}
