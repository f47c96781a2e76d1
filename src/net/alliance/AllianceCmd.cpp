#include "net/alliance/AllianceCmd.h"

#include "core/AppModel.h"
#include "json/JsonMain.h"
#include "model/alliance/AllianceNoteManager.h"
#include "net/alliance/AllianceRequestResponseManager.h"

namespace vantrel {

void BaseAllianceRequest::OnSending() {
    const auto dto = NewDto();
    AppModel::ServerAllianceRequestResponse().InitRequestDto(*dto);
    SetSegment(AppModel::AllianceNotes()[dto->AllianceId]->SegmentId);
    Json = JsonMain::ToJsonStr(dto);
}

void AllianceResponse::OnJsonOk() {
    ParseJson(DtoType(), &Dto);
    if (Dto) TakeValue();
    FullAllianceRefresh = AppModel::ServerAllianceRequestResponse().ProcessResponseDto(Dto);
}

Ref<AllianceResponse> BaseAllianceCmd::Response() const noexcept {
    return static_cast<AllianceResponse*>(HttpCmd::Response().Get());
}

void BaseAllianceCmd::OnOk() {
    if (Response()->FullAllianceRefresh)
        OnOkFull();
    else
        OnOkPartial();
}

}
