/*
 * Saves the player's own scene and loads data about other players. VisitUserCmd chooses between
 * three sources: the signed-in player, the demo player, or a request through ShowVisitedUserCmd,
 * which makes the loaded player the current user. The two profile and visit requests at the end
 * leave the current user alone. They only pass the received notes to the note managers, and their
 * other data stays in the output.
 */
#include "extras/commands/SectorCommands.h"

#include <cstdint>

#include "base/Register.h"
#include "core/AppModel.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/commands/WaitForUser.h"
#include "model/map/UserNoteManager.h"
#include "model/messages/KnownUserWrapper.h"
#include "model/player/DemoUserManager.h"
#include "model/player/User.h"
#include "model/quests/QuestCompletion.h"
#include "model/quests/QuestCompletionCodes.h"
#include "model/sector/GetUserGameDataCmd.h"
#include "model/sector/VisitedUserWrapper.h"

namespace vantrel {

VANTREL_TYPE(SaveSceneInput, Object,
    FIELD(Scene, "s"),
    FIELD(DeletedObjectsIds, "d"),
    FIELD(IsWarCamp, "w"))

SaveSceneCmd::SaveSceneCmd(const Ref<Scene>& scene, const List<int64_t>& deletedObjects, bool isWarCamp)
    : UserEditCmd("SaveScene", MakeInput<SaveSceneInput>([&](auto& input) {
                      input.Scene = scene;
                      input.DeletedObjectsIds = deletedObjects;
                      input.IsWarCamp = isWarCamp;
                  })) {
    EventCategory = vantrel::EventCategory::Buildings;
}

namespace {

// Turns the loaded game data into the current user, which is the step that makes a plain data
// request a visit.
class ShowVisitedUserCmd : public GetUserGameDataCmd {
public:
    using GetUserGameDataCmd::GetUserGameDataCmd;

protected:
    void OnOk(const Ref<UserGameDataOutput>& output) override {
        // Only the id and the game data are filled in, so code that runs during a visit can't
        // expect other data of this user from here.
        const auto visited = New<User>();
        visited->Id = output->UserId;
        visited->GameData = output->GameData;
        WaitForUser().CurrentUser().Set(visited);
    }
};

}

VANTREL_TYPE(UserProfileVisitOutput, Object,
    FIELD(UserNote, "t"),
    FIELD(AllianceNote, "e"),
    FIELD(Experience, "x"),
    FIELD(Achievements, "a"),
    FIELD(RatingAttackerPoints, "ra"),
    FIELD(RatingDefenderPoints, "rd"),
    FIELD(RatingRobberPoints, "rr"),
    FIELD(RatingOccupantPoints, "ro"),
    FIELD(RatingRaidsPoints, "rb"),
    FIELD(PlayedDays, "d"))

VANTREL_TYPE(UserVisitOutput, Object,
    FIELD(UserId, "i"),
    FIELD(SocialData, "s"),
    FIELD(GameData, "g"),
    FIELD(AllianceNote, "a"))

/// Completes the quests that ask for a visit to another player, or to an enemy.
static void CompleteVisitQuests(int64_t userId) {
    constexpr int32_t NoParameter = 0;
    const auto user = AppModel::ReadUser();
    // Tried for every loaded player, so a visit to an enemy can complete both kinds of quests.
    QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenUserBeginner, NoParameter);
    if (user.KnownUsers().IsEnemy(userId))
        QuestCompletionByClient::TryComplete(user, QuestCompletionByClientCode::OpenUserEnemy, NoParameter);
}

/// Shows the base of the player with the id `Dto`. This usually loads the data of this player. The client already has
/// the data of the signed-in player, and mostly also of the demo player, who is only an example of another player.
void VisitUserCmd::Execute() {
    Notifier.OnStarting();
    // Clears the fault of an earlier run, so that it can't be mistaken for a result of this one.
    FaultDto = nullptr;
    // Returning to the own base sends no request and completes no visit quests.
    if (Dto == AppModel::UserId()) {
        AppModel::EditUser().CurrentUser().SetPlayerUser();
        return End(/*isOk=*/true);
    }
    // If the demo player isn't loaded yet, demo.User is null and the id is handled like that of
    // any other player, with a request.
    if (const auto& demo = AppModel::DemoUser(); demo.User && Dto == demo.UserId) {
        AppModel::EditUser().CurrentUser().SetDemoUser();
        QuestCompletionByClient::TryComplete(AppModel::ReadUser(), QuestCompletionByClientCode::OpenUserDemo,
                                             /*param=*/0);
        return End(/*isOk=*/true);
    }
    Notifier.OnRequestStart();
    // The base class is named because the callbacks receive a `Ref<GetUserGameDataCmd>`.
    Await<GetUserGameDataCmd>(New<ShowVisitedUserCmd>(Dto), [this](const auto&) {
        // The quests are handled before Finish(), so this work is done when the command ends.
        CompleteVisitQuests(Dto);
        Finish();
    });
}

UserProfileVisitCmd::UserProfileVisitCmd(int64_t userId, int32_t segmentId) : GameCmd("VisitUserProfile", userId) {
    // The segment is set on the request itself, because the input consists of the user id alone.
    Request()->SetSegment(segmentId);
}

void UserProfileVisitCmd::OnOk(const Ref<UserProfileVisitOutput>& output) {
    AppModel::UserNotes().Update(output->UserNote);
    AppModel::AllianceNotes().Update(output->AllianceNote);
}

// Takes a whole note because the request needs both the id and the segment of the player.
UserVisitCmd::UserVisitCmd(const UserNote& userNote) : GameCmd("VisitUser2", userNote.Id) {
    Request()->SetSegment(userNote.SegmentId);
}

void UserVisitCmd::OnOk(const Ref<UserVisitOutput>& output) { AppModel::AllianceNotes().Update(output->AllianceNote); }

}
