/*
 * Sends a command that sets the player's country to the server of the fixture and checks which
 * country remains. The command changes the country before the answer and registers how to restore
 * it. The tests post faults to the server first, and then compare the country, the fault and
 * whether the whole state came with the answer.
 */
#include "model/commands/UserEditCmd.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "model/sector/Sector.h"
#include "support/GameServerFixture.h"

namespace vantrel {
namespace {

class SetCountryInput : public Object {
    VANTREL_OBJECT(SetCountryInput)
    String Code;
};
VANTREL_TYPE(SetCountryInput, Object,
    FIELD(Code, "c"))

class SetCountryCmd : public UserEditCmd<SetCountryCmd, SetCountryInput, Void> {
public:
    explicit SetCountryCmd(const Ref<SetCountryInput>& input) : UserEditCmd("SetCountryCode", input) {}

    // Returns a reference into the player's data, so the same helper reads the country and changes
    // it.
    static String& Country(const UserEditGuard& user) { return user.RawGameData()->Sector->CountryCode; }

protected:
    void PreEdit(UserEditGuard& user, const Ref<SetCountryInput>& input) override {
        // The old country is copied before the next statement overwrites it. The undo gets its own
        // guard as a parameter, because the one of PreEdit may be gone by then.
        AddUndo([before = Country(user)](UserEditGuard& user) { Country(user) = before; });
        Country(user) = input->Code;
    }
};

class SandboxActionTest : public GameServerFixture {
protected:
    SandboxActionTest() { SignIn(); }

    /// Sends another country. Returns the country that the player has after the command.
    String Set(const char* code, const char* faults = nullptr) {
        // Null posts nothing and leaves earlier faults as they are, while "[]" posts an empty
        // list.
        if (faults) server.Post("faults", faults);
        const auto input = New<SetCountryInput>();
        input->Code = code;
        cmd = New<SetCountryCmd>(input)->DisableErrorPopup();
        // The command must have copied its input, or this text would become the country.
        input->Code = "changed";
        Run(cmd);
        return SetCountryCmd::Country(AppModel::EditUser());
    }
    static int64_t Revision() { return AppModel::ReadUser().Revision(); }

    Ref<SetCountryCmd> cmd;

private:
};

TEST_F(SandboxActionTest, IsKeptOrTakenBackAsTheServerSays) {
    const int64_t revision = Revision();
    EXPECT_EQ(Set("FR"), "FR");
    EXPECT_FALSE(cmd->Response()->FullUserRefresh);
    // An accepted command raises the revision by one without loading the whole state.
    EXPECT_EQ(Revision(), revision + 1);

    // The refused JP is undone, which brings back FR from the command before. The next command
    // needs no full state, so the refusal left both sides at the same revision.
    EXPECT_EQ(Set("JP", R"([{"Code": 7, "Message": "no"}])"), "FR");
    EXPECT_EQ(cmd->Response()->FaultDto->Message, "no");
    EXPECT_EQ(Set("BR"), "BR");
    EXPECT_FALSE(cmd->Response()->FullUserRefresh);
}

TEST_F(SandboxActionTest, IsDoneOnceHoweverOftenItIsSent) {
    EXPECT_EQ(Set("FR", R"([{"DropAnswer": true}])"), "FR");
    // The dropped answer must not show up as a fault, nor cost a reload of the state.
    EXPECT_FALSE(cmd->Response()->FaultDto);
    EXPECT_FALSE(cmd->Response()->FullUserRefresh);
}

/// The server has executed the command, but its answer was lost. The next answer contains the change.
TEST_F(SandboxActionTest, ALostAnswerIsMadeUpForByTheNextOne) {
    // The client takes JP back and shows the country from before the command, although the server
    // has kept the change.
    EXPECT_EQ(Set("JP", R"([{"DropAnswer": true, "Count": 0}])"), "CA");
    EXPECT_TRUE(cmd->Response()->FaultDto);
    EXPECT_EQ(Set("BR", "[]"), "BR");
    EXPECT_TRUE(cmd->Response()->FullUserRefresh);
}

}
}
