#pragma once

#include "core/settings/BuildSettings.h"
#include "model/alliance/Alliance.h"
#include "model/alliance/AllianceGameData.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/alliance/AllianceWrapper.h"
#include "model/alliance/UserAllianceData.h"
#include "model/player/UserEditGuard.h"
#include "model/player/UserGameData.h"
#include "net/CmdFixture.h"
#include "net/SignatureUtils.h"
#include "services/settings/GameCluster.h"
#include "support/FromNames.h"
#include "support/GameServerFixture.h"

namespace vantrel {

/// A test with a player who is a member of alliance 3. After the sign-in, requests don't reach the local game server.
/// The test answers them.
class AllianceFixture : public GameServerFixture {
protected:
    /// The state of the alliance has the names of the code, see `FromNames`.
    explicit AllianceFixture(const char* allianceData) {
        SignIn();
        _usingThreads.emplace(threads);
        _usingWeb.emplace(web);
        AppModel::Auth().GetCurrentCluster()->SegmentAddresses = {"first:1", "second:2"};
        const auto note = New<AllianceNote>();
        note->Id = 3;
        note->SegmentId = 1;
        AppModel::AllianceNotes().Update(note);

        alliance->Id = 3;
        alliance->Name = "Old";
        alliance->GameData = FromNames<AllianceGameData>(allianceData);
        auto user = AppModel::EditUser();
        SetAllianceId(user, 3);
        user.Alliance().Initialize(alliance);
    }

    static void SetAllianceId(UserEditGuard& user, std::optional<int64_t> id) {
        auto& data = user.RawGameData()->AllianceData;
        if (!data) data = New<UserAllianceData>();
        data->AllianceId = id;
    }

    /// Executes a command. If the command sends a request, answers it with this JSON text.
    template <class TCmd>
    Ref<TCmd> Answer(const Ref<TCmd>& cmd, const String& answer) {
        const auto sent = web->sent.size();
        cmd->DisableErrorPopup()->Execute();
        threads->RunAll();
        if (web->sent.size() == sent) return cmd;
        AnswerLast(answer);
        return cmd;
    }
    /// Answers the last request with this JSON text and a valid signature.
    void AnswerLast(const String& answer) {
        const auto& headers = web->sent.back()->Headers;
        const String seed =
            headers.Get("server-method") + headers.Get("signin-userid") + headers.Get("signin-authkey");
        const String signature =
            SignatureUtils::GetMd5Hash((BuildSettingsConfig::ResponseSignaturePreSeed() + answer + seed).View());
        web->Answer(200, std::string((answer + "!" + signature).View()));
    }

    const Ref<Alliance> alliance = New<Alliance>();
    const Ref<HeldThreads> threads = New<HeldThreads>();
    const Ref<HeldWeb> web = New<HeldWeb>();

private:
    // The sign-in needs the real threads and the real web, so these are replaced after it.
    std::optional<Using<IThreads>> _usingThreads;
    std::optional<Using<IWeb>> _usingWeb;
};

}
