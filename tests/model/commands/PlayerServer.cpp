/*
 * Plays the game server for the tests inside the client process. SendHere takes the next planned
 * fate, lets Process execute the command and build a signed body, and then delivers, holds, spoils
 * or loses the answer. Process keeps each body under its request id, so a repeated request changes
 * nothing a second time. One recursive mutex guards the goods, the revision, the fates and the
 * stored answers. The callbacks into the client run outside it, because they may send the next
 * request at once.
 */
#include "model/commands/PlayerServer.h"

#include "core/settings/BuildSettings.h"
#include "json/JsonMain.h"
#include "model/commands/RequestDto.h"
#include "model/market/UserVipSupportData.h"
#include "model/messages/KnownUsersData.h"
#include "model/messages/UserMessageData.h"
#include "model/player/UserCommonData.h"
#include "model/player/UserGameData.h"
#include "net/SignatureUtils.h"
#include "system/Clock.h"
#include "system/System.h"

namespace vantrel {

VANTREL_TYPE(EarnInput, Object,
    FIELD(Id, "i"),
    FIELD(Amount, "a"),
    FIELD(Bonus, "b"))

void PlayerServer::SendHere(const Ref<WebRequest>& request) {
    // A request that is aborted before it is sent takes no fate, so the plan still applies to the
    // next one.
    if (request->Aborted) return Fail(request, WebExceptionStatus::RequestCancelled);
    request->OnSending.SafeInvoke();
    Answer answer{request, {}};
    auto fate = Fate::Accept;
    {
        // Taking the fate and executing the command under one lock lets several threads send at
        // once: each fate goes to one request, and commands run one after another.
        const std::lock_guard lock(_mutex);
        if (!_fates.empty()) {
            fate = _fates.front();
            _fates.pop_front();
        }
        // A refused request never reaches Process. Nothing is stored under its id, so the same
        // request can still be executed when it is sent again.
        if (fate == Fate::Refuse)
            answer.Body = R"(e{"c":7,"m":"no"})";
        else if (fate != Fate::LoseRequest)
            answer.Body = Process(*request);
        // The command is already executed here. The client hears nothing until Release or Abort
        // removes the entry.
        if (fate == Fate::HoldAnswer) {
            _held.push_back(answer);
            return;
        }
    }
    // Process has stored the intact body before this, so a repetition with the same request id
    // gets an unspoiled answer.
    if (fate == Fate::SpoilAnswer) answer.Body += "x";
    // The JSON is broken, but the signature is formed as in Process. So the answer fails at
    // parsing and not at the signature.
    if (fate == Fate::UnreadableAnswer) {
        const String json = "{\"o\":[}";
        answer.Body = json.View();
        answer.Body += "!" + std::string(SignatureUtils::GetMd5Hash((BuildSettingsConfig::ResponseSignaturePreSeed() +
                                                                     json + request->Headers.Get("server-method"))
                                                                        .View())
                                             .View());
    }
    // Both losses look the same to the client. They differ in whether Process has executed the
    // command.
    if (fate != Fate::LoseRequest && fate != Fate::LoseAnswer) return Deliver(answer);
    // OnLost runs before the failure is reported, so a test can move the clock before the client
    // reacts.
    OnLost.SafeInvoke();
    Fail(request, WebExceptionStatus::ReceiveFailure);
}

std::string PlayerServer::Process(const WebRequest& request) {
    const String id = request.Headers.Get("request-id");
    // The stored body is returned unchanged, with its old server time and revision. A request
    // without an id is executed each time.
    if (!id.IsNull())
        if (const auto known = _answers.find(std::string(id.View())); known != _answers.end()) return known->second;

    const String method = request.Headers.Get("server-method");
    const auto sent = JsonMain::FromJsonStr<RequestDtoOf<EarnInput>>(request.Body);
    // This must be compared before the command raises the revision. A client that knows 5 is
    // current and gets revision 6 without the state, while one that knows 4 gets the whole state.
    const bool isCurrent = sent->KnownUserRevision == _revision;
    const auto dto = New<ResponseDtoOf<int64_t>>();
    if (method == "Earn") {
        _goods += sent->Value->Amount + sent->Value->Bonus;
        ++_revision;
        ++_done[sent->Value->Id];
        dto->Value = sent->Value->Bonus;
    }
    dto->ServerTime = System::Clock().UtcNow();
    dto->UserRevision = _revision;
    // State() locks the mutex again while SendHere holds it, which is why the mutex is recursive.
    if (sent->IsForceRefresh || !isCurrent)
        dto->UserGameData = State();
    else
        dto->UserNormalizationTime = dto->ServerTime;

    const String json = JsonMain::ToJsonStr(dto);
    const String signature =
        SignatureUtils::GetMd5Hash((BuildSettingsConfig::ResponseSignaturePreSeed() + json + method).View());
    const std::string body = std::string(json.View()) + "!" + std::string(signature.View());
    if (!id.IsNull()) _answers[std::string(id.View())] = body;
    return body;
}

void PlayerServer::Deliver(const Answer& answer) {
    const auto response = New<WebResponse>();
    response->StatusCode = 200;
    response->Headers.Add("user-agreement-token", "kept");
    response->Body = answer.Body;
    answer.Request->OnFinished(response, nullptr);
}

void PlayerServer::Fail(const Ref<WebRequest>& request, WebExceptionStatus status) {
    request->OnFinished(nullptr, ExceptionRef::Of(WebException("lost", status)));
}

void PlayerServer::Abort(const Ref<WebRequest>& request) {
    request->Aborted = true;
    {
        const std::lock_guard lock(_mutex);
        // Only a held request is failed here. For another one, OnFinished is called elsewhere, and
        // a second call would report it twice.
        if (!std::erase_if(_held, [&](const Answer& answer) { return answer.Request == request; })) return;
    }
    Fail(request, WebExceptionStatus::RequestCancelled);
}

// The index wraps around: with 3 held answers, index 4 releases the second. The answer is removed
// under the lock, so two threads can't deliver the same one.
bool PlayerServer::Release(size_t index) {
    Answer answer;
    {
        const std::lock_guard lock(_mutex);
        if (_held.empty()) return false;
        const auto held = _held.begin() + static_cast<std::ptrdiff_t>(index % _held.size());
        answer = *held;
        _held.erase(held);
    }
    Deliver(answer);
    return true;
}

// Replaces fates that were not used yet, so an empty list returns to plain acceptance.
void PlayerServer::Plan(std::initializer_list<Fate> fates) {
    const std::lock_guard lock(_mutex);
    _fates.assign(fates);
}
int PlayerServer::Done(int32_t id) const {
    const std::lock_guard lock(_mutex);
    const auto done = _done.find(id);
    return done == _done.end() ? 0 : done->second;
}
int64_t PlayerServer::Goods() const {
    const std::lock_guard lock(_mutex);
    return _goods;
}
int64_t PlayerServer::Revision() const {
    const std::lock_guard lock(_mutex);
    return _revision;
}

Ref<UserGameData> PlayerServer::State() const {
    const std::lock_guard lock(_mutex);
    const auto data = New<UserGameData>();
    data->Revision = _revision;
    data->NormalizationTime = System::Clock().UtcNow();
    data->MessageData = New<UserMessageData>();
    data->KnownUsersData = New<KnownUsersData>();
    data->VipSupportData = New<UserVipSupportData>();
    data->CommonData = New<UserCommonData>();
    // The goods travel in PlayedDays and the production in TotalInGameTimeMs. The production is
    // computed from the time stored above, so the two agree even if the clock moves meanwhile.
    data->CommonData->PlayedDays = _goods;
    data->CommonData->TotalInGameTimeMs = Produced(data->NormalizationTime);
    return data;
}

}
