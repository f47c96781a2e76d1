#pragma once

#include "core/EventNoExcept.h"

/// Lists the functions with which a test script can control the game. Define the macro `X` to generate code for each of
/// them. Its arguments are the function, the event that the function raises, and the function's name in the script.
#define VANTREL_JS_HOOKS(X)                                                                                        \
    X(ShowBank, ShowBankTestRaised, "TestWebgl.showMeBankPlease")                                                  \
    X(ClosePromotionCongratulation, CloseBankAlertFormTestRaised, "TestWebgl.testClosePromotionCongratulation")    \
    X(ClosePromotionWindow, ClosePromotionFormTestRaised, "TestWebgl.testClosePromotionWindow")                    \
    X(OpenEvents, OpenEventsFormTestRaised, "TestWebgl.testOpenEvents")                                            \
    X(SwitchToFreeGifts, SwitchToFreeGiftsTestRaised, "TestWebgl.testSwitchToFreeGifts")                           \
    X(FreeGiftsClaimReward, FreeGiftsClaimRewardTestRaised, "TestWebgl.testFreeGiftsClaimReward")
/// Like VANTREL_JS_HOOKS, but these functions take an id.
#define VANTREL_JS_ID_HOOKS(X)                                                                                     \
    X(BuySpecialPromotionOffer, BuySpecialPromotionOfferTestRaised, "TestWebgl.testBuySpecialPromotionOffer")      \
    X(OpenPromotionWindow, OpenPromotionFormTestRaised, "TestWebgl.testOpenPromotionWindow")                       \
    X(BuyPackByPrototypeId, BuyPackByPrototypeIdTestRaised, "TestWebgl.testBuyPackByPrototypeId")                  \
    X(FreeGiftsReward, ShowFreeGiftsRewardTestRaised, "TestWebgl.testFreeGiftsReward")                             \
    X(GetFreeGiftById, GetFreeGiftByIdTestRaised, "TestWebgl.testGetFreeGiftById")                                 \
    X(GetPromotionById, GetPromotionByIdTestRaised, "TestWebgl.testGetPromotionById")

namespace vantrel {

/// If the game runs in a web page, a test script in this page can control the game's screens. Each function raises an
/// event at once. A screen can subscribe to this event, for example to `JsTestService::ShowBankTestRaised()`. This
/// application doesn't run in a web page, so no script calls the functions.
class JsTestService {
public:
#define X(Hook, Event, PageName)                \
    static const EventNoExcept<>& Event();      \
    static void Hook() { Event().Dispatch(); }
    VANTREL_JS_HOOKS(X)
#undef X
#define X(Hook, Event, PageName)                   \
    static const EventNoExcept<int32_t>& Event();  \
    static void Hook(int32_t id) { Event().Dispatch(id); }
    VANTREL_JS_ID_HOOKS(X)
#undef X

    /// Makes the functions available to the page.
    static void Init();
    static void Log(const String& value);
};

}
