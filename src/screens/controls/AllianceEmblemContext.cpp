#include "screens/controls/AllianceEmblemContext.h"

#include "base/Exception.h"
#include "base/text/Format.h"
#include "base/Number.h"
#include "base/Register.h"
#include "screens/forms/Embassy.h"

namespace vantrel {

VANTREL_TYPE(AllianceEmblemContext, Context,
    FIELD(LogoId), FIELD(BackgroundId), FIELD(BackgroundMaskId), FIELD(ColorIndex), FIELD(AllianceEmblemTypeId),
    FIELD(HasPage), METHOD(OnOpenAllianceInfo))

String AllianceEmblemData::EmblemString() const {
    return Format("bg:{0},img:{1},col:{2}", BackgroundId, LogoId, ColorId);
}

void AllianceEmblemData::Parse(const String& emblem) {
    if (String::IsNullOrEmpty(emblem)) throw ArgumentException("Invalid emblem data");
    const auto text = emblem.View();
    // The numbers always have this order. So only the digits are read, and the names before them are skipped.
    int32_t* const ids[] = {&BackgroundId, &LogoId, &ColorId};
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    size_t parsedCount = 0;
    const size_t colon = text.find(':');  // the first number comes after the first colon
    const size_t firstPosition = colon == std::string_view::npos ? 0 : colon + 1;
    for (size_t position = firstPosition; position < text.size() && parsedCount < std::size(ids); ++position) {
        if (!isDigit(text[position])) continue;
        int32_t number = 0;
        const auto [end, error] = std::from_chars(text.data() + position, text.data() + text.size(), number);
        if (error != std::errc()) return;
        *ids[parsedCount] = number;
        ++parsedCount;
        position = static_cast<size_t>(end - text.data());
    }
}

/// Shows an emblem. "Orvandi" is the alliance of the game's operator, so its emblem gets an additional mark.
void AllianceEmblemContext::Set(const Ref<AllianceEmblemData>& emblem, const String& allianceName) {
    _emblem = emblem;
    LogoId.Set(emblem->LogoId);
    BackgroundId.Set(emblem->BackgroundId);
    BackgroundMaskId.Set(emblem->BackgroundId);
    ColorIndex.Set(emblem->ColorId);
    enum EmblemType { OfPlayers, OfOperator };
    AllianceEmblemTypeId.Set(allianceName == "Orvandi" ? OfOperator : OfPlayers);
    HasPage.Set(emblem->AllianceId != 0);
}

void AllianceEmblemContext::Set(const String& emblem, int64_t allianceId, const String& allianceName) {
    const auto data = New<AllianceEmblemData>();
    // The emblem is empty if the alliance has never chosen one. `Parse` would throw in this case.
    if (!String::IsNullOrEmpty(emblem)) data->Parse(emblem);
    data->AllianceId = allianceId;
    Set(data, allianceName);
}

void AllianceEmblemContext::Clear() {
    ColorIndex.Set(0);
    LeadNowhere();
}

void AllianceEmblemContext::LeadNowhere() {
    _emblem = nullptr;
    HasPage.Set(false);
}

void AllianceEmblemContext::OnOpenAllianceInfo() {
    if (!HasPage) return;
    const auto allianceId = _emblem->AllianceId;
    AllianceInfoOpening.Raise();  // closes the popup that contains this emblem
    Embassy::OpenPage(allianceId);
}

}
