/*
 * Bundles the refresh of chat, map and journal into one request, so that a single command carries
 * them all. The default constructor builds the request first and hands it to the private
 * constructor. A successful answer arrives in `OnOk`, a fault in `OnError`.
 */
#pragma once

#include "model/commands/RequestDto.h"
#include "model/commands/ResponseDto.h"
#include "services/game/GameCmd.h"

namespace vantrel {

class ChatRefreshRequest;
class ChatRefreshResponse;
class FailoverStatisticsDto;
class JournalRefreshInput;
class JournalRefreshOutput;
class MapRefreshInput;
class MapRefreshOutput;

class AutoRefreshRequestDto : public RequestDto {
    VANTREL_OBJECT(AutoRefreshRequestDto)
    Ref<ChatRefreshRequest> ChatRefresh;
    // Only sent: the response has no counterpart.
    Ref<FailoverStatisticsDto> FailoverStatistics;
    Ref<MapRefreshInput> MapRefresh;
    Ref<JournalRefreshInput> JournalRefresh;
};

class AutoRefreshResponseDto : public ResponseDto {
    VANTREL_OBJECT(AutoRefreshResponseDto)
    Ref<ChatRefreshResponse> ChatRefresh;
    Ref<MapRefreshOutput> MapRefresh;
    Ref<JournalRefreshOutput> JournalRefresh;
};

/// Regularly asks the server for changes by others: in the player's state, in the chat and on the map.
class AutoRefreshCmd : public GameCmd<AutoRefreshCmd, AutoRefreshRequestDto, AutoRefreshResponseDto> {
public:
    // 45 seconds. `SendLastChanges()` waits three seconds at most, so it doesn't count a refresh
    // that is already running among the commands to wait for.
    static constexpr int32_t AbortTimeoutMs = 45'000;

    AutoRefreshCmd() : AutoRefreshCmd(MakeRequestDto()) {}

protected:
    Ref<HttpResponse> NewResponse() const override;
    void OnOk(const Ref<AutoRefreshResponseDto>& output) override;
    void OnError(const Ref<FaultDto>& faultDto) override;

private:
    explicit AutoRefreshCmd(const Ref<AutoRefreshRequestDto>& request);
    static Ref<AutoRefreshRequestDto> MakeRequestDto();

    const Ref<AutoRefreshRequestDto> _requestDto;
};

}
