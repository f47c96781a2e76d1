/*
 * Carries the alliance id and revision from the request to the response, where they decide whether
 * the command must still apply its own change.
 */
#include "model/commands/AllianceCmd.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceNoteManager.h"
#include "model/commands/AllianceRequestResponseManager.h"

namespace vantrel {

void BaseAllianceRequest::OnSending() {
    const auto dto = NewDto();
    AppModel::ServerAllianceRequestResponse().InitRequestDto(*dto);
    AllianceId = dto->AllianceId;
    KnownRevision = dto->KnownAllianceRevision;
    SetSegment(AppModel::AllianceNotes()[AllianceId]->SegmentId);
    Json = JsonMain::ToJsonStr(dto);
}

void AllianceResponse::OnJsonOk() {
    ParseJson(DtoType(), &Dto);
    if (Dto) TakeValue();
    // If revision 7 was sent and the server only confirms, a client still at 7 gets false, so
    // OnOkPartial() runs. At 8 it gets true. A null `Dto` also gives true.
    FullAllianceRefresh = AppModel::ServerAllianceRequestResponse().ProcessResponseDto(AllianceId, KnownRevision, Dto);
}

Ref<AllianceResponse> BaseAllianceCmd::Response() const noexcept {
    return static_cast<AllianceResponse*>(HttpCmd::Response().Get());
}

bool BaseAllianceCmd::InitJsonOnOk() {
    const auto& request = static_cast<const BaseAllianceRequest&>(*Request());
    // Copied before the base call, because OnJsonOk() needs both values.
    Response()->AllianceId = request.AllianceId;
    Response()->KnownRevision = request.KnownRevision;
    return BaseGameCmd::InitJsonOnOk();
}

void BaseAllianceCmd::OnOk() {
    if (Response()->FullAllianceRefresh)
        OnOkFull();
    else
        OnOkPartial();
}

}
