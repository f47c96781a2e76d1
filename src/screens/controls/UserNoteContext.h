#pragma once

#include <optional>

#include "net/QuietRequest.h"
#include "screens/controls/AvatarContexts.h"
#include "viewmodel/RefreshableContext.h"

namespace vantrel {

enum class UserContactGroupId : int32_t;

/// A button for a player or a location. If the current player has saved this player or location as a contact, opens the
/// list of contacts there. Otherwise opens a popup for adding the contact.
class UserContactsButtonContext : public Context {
    VANTREL_OBJECT(UserContactsButtonContext)
public:
    IntProperty ContactGroupId;

    void Set(const UserReadGuard& user, int64_t id, bool isLocation);
    void OnClick();

private:
    int64_t _targetId = 0;
    bool _isLocation = false;
};

/// Shows the name, place, alliance, level and portrait of a player. Refreshes when this information changes.
class UserNoteContext : public RefreshableContext {
    VANTREL_OBJECT(UserNoteContext)
public:
    StringProperty SectorName;
    StringProperty MapPosX, MapPosY, MapPos;
    StringProperty AllianceName;
    /// The alliance's name after a label, for example "Alliance: Wolves".
    StringProperty ExtendedAllianceName;
    /// The relation between this player and the current player, as text.
    StringProperty Status;
    /// The relation between this player and the current player as a number. 0: neutral, 1: friendly, 2: hostile.
    IntProperty UserStatusIndex;
    /// The short name of the player's alliance.
    StringProperty AvatarAbr;
    // Experience within the current level. Set only for the current player.
    LongProperty CurrentExperience, ExperienceForNextLevel;
    BoolProperty IsContactsAvailable;
    BoolProperty IsCurrentUser;
    /// True if a tap can open the player's page. Unknown players and players of other game worlds have no page. The
    /// game's adviser (id 0) isn't a player and has none either.
    BoolProperty HasPage;
    BoolProperty IsFavoriteUser;
    IntProperty FavUserTypeId;
    IntProperty Level;
    Child<vantrel::AvatarContext> AvatarContext;
    Child<UserContactsButtonContext> UserContactsContext;

    /// Shows the player with this id. If the client doesn't have the player's note yet, shows "???" until the note
    /// arrives.
    void Set(int64_t userId);
    /// Shows this player, or nobody if `note` is null.
    void Set(const Ref<const UserNote>& note);
    /// Shows a player of another game world. The information isn't updated later.
    void SetStatic(const Ref<const UserNote>& note, int32_t clusterId);

    /// Returns the id of the shown player, or -1 if nobody is shown.
    int64_t UserId() const noexcept { return _userId; }
    std::optional<int32_t> ActiveVIPLevel() const noexcept { return _vipLevel; }

    void OnNoteAddClick();
    void OnAvatarClick();

protected:
    void Subscribe(const UserReadGuard& user) override;
    void Refresh(const UserReadGuard& user) override { Show(&user); }

private:
    void Show(const UserReadGuard* user);
    void ShowUnknown();
    void ShowStaticPlayer(const Ref<const UserNote>& note);
    void ShowRelation(const UserReadGuard& user, const Ref<const UserNote>& note);
    void ShowExperience(const UserReadGuard& user, int32_t level);
    void ShowAlliance(const Ref<const AllianceNote>& alliance);
    void FetchAlliance(int64_t allianceId);
    /// Shows the player's portrait from `note`. If the player belongs to another game world, taps on the portrait do
    /// nothing.
    void ShowStaticAvatar(const Ref<const UserNote>& note, const Ref<const AllianceNote>& alliance = nullptr);

    int64_t _userId = -1;
    Ref<const UserNote> _staticNote;
    int32_t _clusterId = 0;  // the game world of the static note
    std::optional<int32_t> _vipLevel;
    const Ref<QuietRequest> _fetch = New<QuietRequest>();
};

/// Shows the player's progress to the next level.
class UserLevelControlContext : public RefreshableContext {
    VANTREL_OBJECT(UserLevelControlContext)
    /// True if the player can buy the experience for the next level now.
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
