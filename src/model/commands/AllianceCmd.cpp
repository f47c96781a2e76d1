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
    SetSegment(AppModel::AllianceNotes()[AllianceId]->SegmentId);
    Json = JsonMain::ToJsonStr(dto);
}

void AllianceResponse::OnJsonOk() {
    ParseJson(DtoType(), &Dto);
    if (Dto) TakeValue();
    FullAllianceRefresh = AppModel::ServerAllianceRequestResponse().ProcessResponseDto(AllianceId, Dto);
}

Ref<AllianceResponse> BaseAllianceCmd::Response() const noexcept {
    return static_cast<AllianceResponse*>(HttpCmd::Response().Get());
}

bool BaseAllianceCmd::InitJsonOnOk() {
    Response()->AllianceId = static_cast<const BaseAllianceRequest&>(*Request()).AllianceId;
    return BaseGameCmd::InitJsonOnOk();
}

void BaseAllianceCmd::OnOk() {
    if (Response()->FullAllianceRefresh)
        OnOkFull();
    else
        OnOkPartial();
}

}
