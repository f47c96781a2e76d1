/*
 * Checks a cache of alliance notes: what it tells its subscribers and subclasses, and how it
 * treats notes that others hold. The fixture writes the events into one text and the calls of the
 * hooks into another, so a test can compare their order and number. Raised runs a frame first,
 * which delivers waiting events, and then empties its text.
 */
#include "core/CoreFixture.h"
#include "model/alliance/AllianceNoteManager.h"
#include "system/System.h"
#include "system/Threads.h"
#include "system/WaitEvent.h"

namespace vantrel {
namespace {

class NoteManagerTest : public CoreFixture {
protected:
    class Cache : public AllianceNoteManager {
    public:
        std::string hooks;

    protected:
        void PostUpdate(const int64_t& id) override { hooks += "one:" + std::to_string(id) + " "; }
        void PostUpdate(const List<Ref<AllianceNote>>& notes) override {
            hooks += "list:" + std::to_string(notes.Count()) + " ";
        }
        void PostClear() override { hooks += "clear "; }
    };

    NoteManagerTest() {
        notes->NotesChanged.Subscribe([this] { raised += "notes "; });
        notes->NoteChanged.Subscribe([this](int64_t id) { raised += std::to_string(id) + " "; });
    }
    std::string Raised() {
        Frame();
        return std::exchange(raised, {});
    }
    static Ref<AllianceNote> Note(int64_t id, const char* name) {
        auto note = New<AllianceNote>();
        note->Id = id;
        note->Name = name;
        return note;
    }

    const Ref<Cache> notes = New<Cache>();
    std::string raised;
};

TEST_F(NoteManagerTest, TellsOfEachChangeOnce) {
    notes->Update(List<Ref<AllianceNote>>{Note(1, "a"), Note(2, "b"), Note(1, "c")});
    EXPECT_EQ(Raised(), "notes ");
    EXPECT_EQ((*notes)[1]->Name, "c");
    notes->Update(Note(2, "d"));
    EXPECT_EQ(Raised(), "notes ");
    notes->Update(2, [](AllianceNote& note) { note.Name = "e"; });
    EXPECT_EQ(Raised(), "2 ");
    EXPECT_TRUE(notes->Remove(2));
    EXPECT_EQ(Raised(), "notes 2 ");  // events with an argument wait for the next batch
    notes->Clear();
    // The first hook counts the three notes it was given, although two share an id and the later
    // one wins. Remove calls neither hook.
    EXPECT_EQ(notes->hooks, "list:3 one:2 one:2 clear ");

    notes->Update(Ref<AllianceNote>());
    notes->Update(List<Ref<AllianceNote>>());
    notes->Update(List<Ref<AllianceNote>>::New());
    notes->Update(7, [](AllianceNote&) { FAIL(); });
    EXPECT_FALSE(notes->Remove(7));
    // Null, an empty list and an unknown id change nothing and raise nothing. The text also covers
    // the Clear above, which raises no event either.
    EXPECT_EQ(Raised(), "");
}

TEST_F(NoteManagerTest, NeverChangesANoteThatSomebodyHolds) {
    notes->Update(Note(1, "a"));
    const auto before = (*notes)[1];
    notes->Update(1, [](AllianceNote& note) { note.Name = "b"; });
    EXPECT_EQ(before->Name, "a");
    EXPECT_EQ((*notes)[1]->Name, "b");
    // The function changes the name before it throws. It works on a copy that is then dropped, so
    // the cache keeps "b" and no further event follows.
    EXPECT_THROW(notes->Update(1, [](AllianceNote& note) { note.Name = "c", throw Exception("No"); }), Exception);
    EXPECT_EQ((*notes)[1]->Name, "b");
    EXPECT_EQ(Raised(), "notes 1 ");
}

TEST_F(NoteManagerTest, GathersUnknownKeysInASetThatItMakesWhenNeeded) {
    notes->Update(Note(1, "a"));
    HashSet<int64_t> unknown;
    notes->GetUnknown(unknown, List<int64_t>());
    notes->GetUnknown(unknown, List<int64_t>{1, 1});
    // Without an unknown key the set stays null, so a caller can test the set itself. The next
    // call finds 3 and 2, and counts the repeated 3 once.
    EXPECT_FALSE(unknown);
    notes->GetUnknown(unknown, List<int64_t>{3, 1, 2, 3});
    ASSERT_TRUE(unknown);
    EXPECT_EQ(unknown.ToList().Span().size(), 2u);
}

/// A subscriber that waits for another thread which uses the cache, as the main thread does for the player's state.
TEST_F(NoteManagerTest, HoldsNoLockWhileSubscribersRun) {
    notes->Update(List<Ref<AllianceNote>>{Note(1, "a")});
    Frame();
    bool removed = false;
    notes->NotesChanged.Subscribe([&] {
        WaitEvent done;
        System::Threads().Run([&] { notes->Contains(1), done.Set(); });
        removed = done.Wait(10'000);
    });
    // No frame follows, so the subscriber has to run before Remove returns. If Remove still held a
    // lock that Contains needs, the wait would run out and removed would stay false.
    notes->Remove(1);
    EXPECT_TRUE(removed);
}

}
}
