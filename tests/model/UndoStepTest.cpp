/*
 * Checks that undo steps collected during a series of edits bring a construction record and a list
 * back to their first state. Each helper edits at once and returns its step, and both objects are
 * compared as JSON text.
 */
#include "model/player/ConstructionObjInfo.h"
#include "model/player/UndoStep.h"
#include "support/FromNames.h"
#include "support/PlayerFixture.h"

namespace vantrel {
namespace {

using UndoStepTest = PlayerFixture;

TEST_F(UndoStepTest, PutsBackWhatWasThere) {
    SignIn("{}");
    auto user = AppModel::EditUser();
    const auto work = FromNames<ConstructionObjInfo>(
        R"({"Level":3,"ConstructionStartTime":1000,"ConstructionFinishTime":9000,"_originalConstructionSeconds":8})");
    auto list = List<int32_t>{1, 2, 3};
    const auto state = [&] { return ToNames(work) + ToNames(list); };
    const String before = state();

    auto undo = List<UndoStep>::New();
    undo.Add(Take(list, 2));
    undo.Add(Take(list, 1));
    // The list holds no 7, so this step changes nothing and must also add nothing when it is
    // undone.
    undo.Add(Take(list, 7));
    undo.Add(Put(list, 4));
    undo.Add(Raise(*work, &ConstructionObjInfo::Level, 2));
    undo.Add(Change(*work, &ConstructionObjInfo::ConstructionFinishTime, std::nullopt));
    // Finish and FinishLevel change the record themselves, so Keep has to run before each of them.
    undo.Add(Keep(*work));
    work->Finish();
    undo.Add(Keep(*work));
    work->FinishLevel();
    undo.Add(Change(user, work->Level, 9, [work](UserEditGuard&, int32_t level) { work->Level = level; }));
    EXPECT_EQ(state(), R"({"Level":9,"_originalConstructionSeconds":8,"IsDestruction":0}[3,4])");
    UndoAll(undo, user);
    EXPECT_EQ(state(), before);
}

}
}
