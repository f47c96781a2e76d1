/*
 * Fills the escaped arguments into the URL of a GET request and reads its response as JSON.
 */
#include "services/side/PromoCmd.h"

#include <vector>

#include "base/text/Format.h"
#include "base/text/Url.h"

namespace vantrel {

static String Fill(const String& url, const List<String>& args) {
    // A null argument becomes an empty text, so the later placeholders keep their numbers.
    const auto escaped = args.Select([](const String& arg) { return EscapeUrl(arg.ViewOrEmpty()); }).ToList();
    // FormatArg doesn't copy the texts, so `escaped` must live until FormatAll() returns.
    const std::vector<FormatArg> places(escaped.Span().begin(), escaped.Span().end());
    return FormatAll(Culture::Invariant(), url, places.data(), places.size());
}

PromoRequest::PromoRequest(const String& urlWithParams, const List<String>& args)
    : HttpRequest(Fill(urlWithParams, args), "GET", nullptr) {}

bool PromoResponse::InitJsonOnOk() {
    if (HttpData.IsNull()) return false;
    Accept(ReadBody());
    return true;
}

Ref<PromoResponse> BasePromoCmd::Response() const noexcept {
    return static_cast<PromoResponse*>(HttpCmd::Response().Get());
}

}
