#pragma once

#include <cstdint>

#include "model/commands/UserEditCmd.h"
#include "model/player/UserGameData.h"
#include "model/quests/Achievement.h"
#include "model/sector/Scene.h"
#include "net/WrapperCmd.h"
#include "services/accounts/UserSocialData.h"
#include "services/game/GameCmd.h"

/// \file
/// Requests about other bases that no screen sends.

namespace vantrel {

class AllianceNote;
class UserNote;

class SaveSceneInput : public Object {
    VANTREL_OBJECT(SaveSceneInput)
    Ref<vantrel::Scene> Scene;
    List<int64_t> DeletedObjectsIds;
    bool IsWarCamp = false;
};

/// Saves the positions of all buildings on the server after the player has moved or deleted some. This command doesn't
/// change the player's state in the client, so change that first.
class SaveSceneCmd : public UserEditCmd<SaveSceneCmd, SaveSceneInput, Void> {
public:
    SaveSceneCmd(const Ref<Scene>& scene, const List<int64_t>& deletedObjects, bool isWarCamp);
};

/// Opens the base of a player. During the visit, `user.CurrentUser()` is this player.
class VisitUserCmd : public WrapperCmd<VisitUserCmd, int64_t, Void> {
public:
    explicit VisitUserCmd(int64_t userId) : WrapperCmd("VisitUser") { Dto = userId; }
    void Execute() override;
};

class UserProfileVisitOutput : public Object {
    VANTREL_OBJECT(UserProfileVisitOutput)
    Ref<vantrel::UserNote> UserNote;
    Ref<vantrel::AllianceNote> AllianceNote;
    int64_t Experience = 0;
    List<Ref<Achievement>> Achievements;
    int64_t RatingAttackerPoints = 0;
    int64_t RatingDefenderPoints = 0;
    int64_t RatingRobberPoints = 0;
    int64_t RatingOccupantPoints = 0;
    int64_t RatingRaidsPoints = 0;
    int64_t PlayedDays = 0;
};

/// Loads the public profile of a player.
class UserProfileVisitCmd : public GameCmd<UserProfileVisitCmd, int64_t, UserProfileVisitOutput> {
public:
    UserProfileVisitCmd(int64_t userId, int32_t segmentId);

protected:
    void OnOk(const Ref<UserProfileVisitOutput>& output) override;
};

class UserVisitOutput : public Object {
    VANTREL_OBJECT(UserVisitOutput)
    int64_t UserId = 0;
    Ref<UserSocialData> SocialData;
    Ref<UserGameData> GameData;
    Ref<vantrel::AllianceNote> AllianceNote;
};

/// Loads the data of another player, and also the public data of their alliance.
class UserVisitCmd : public GameCmd<UserVisitCmd, int64_t, UserVisitOutput> {
public:
    explicit UserVisitCmd(const UserNote& userNote);

protected:
    void OnOk(const Ref<UserVisitOutput>& output) override;
};

}
