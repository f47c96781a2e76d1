#pragma once

#include <cstdint>

#include "net/WrapperCmd.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class Achievement;
class AllianceNote;
class UserGameData;
class UserNote;
class UserSocialData;

class UserGameDataInput : public Object {
    VANTREL_OBJECT(UserGameDataInput)
    int64_t VisitorUserId = 0;
    int64_t UserId = 0;
};

class UserGameDataOutput : public Object {
    VANTREL_OBJECT(UserGameDataOutput)
    int64_t UserId = 0;
    Ref<UserGameData> GameData;
};

/// Loads the data of another player, for example to show their base or their items.
class GetUserGameDataCmd : public GameCmd<GetUserGameDataCmd, UserGameDataInput, UserGameDataOutput> {
public:
    explicit GetUserGameDataCmd(int64_t userId);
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

/// Loads the public profile of a player. Nothing in the game uses this command.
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

/// Loads the data of another player, and also the public data of their alliance. Nothing in the game uses this command.
class UserVisitCmd : public GameCmd<UserVisitCmd, int64_t, UserVisitOutput> {
public:
    explicit UserVisitCmd(const UserNote& userNote);

protected:
    void OnOk(const Ref<UserVisitOutput>& output) override;
};

}
