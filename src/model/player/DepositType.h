#pragma once

#include <cstdint>

#include "base/Enum.h"

namespace vantrel {

/// The payment service and the currency of a payment.
VANTREL_ENUM(DepositType, int32_t, Invalid = -1, VkontakteVotes = 0, FacebookCredits = 1, MailruSms = 2, MailruRub = 3,
             OdnoklassnikiOk = 4, Unknown = 5, TuentiCreditos = 6, HyvesCents = 7, MambaCoins = 8, MailRuMeiliki = 9,
             GooglePlusUsd = 10, PortalRub = 11, PortalTerminalRub = 12, PortalSmsRub = 14, IapUsd = 15,
             AppStoreDollars = 16, GooglePlayDollars = 17, TapJoyDollars = 18, PortalUsd = 19, PortalEur = 20,
             PortalGbp = 21, PortalUah = 22, YandexRub = 23, YandexDemoRubliki = 24, KongregateKreds = 25,
             KabamUsd = 50, FbUsd = 100, FbEur = 101, FbGbp = 102, FbRub = 103, FbCad = 104, FbUsdMob = 150,
             FbGbpMob = 151, FbEurMob = 152, FbRubMob = 153, FbTryMob = 154, FbDkkMob = 155, FbAudMob = 156,
             FbArsMob = 157, FbBrlMob = 158, FbCadMob = 159, FbZarMob = 160, FbChfMob = 161, FbHkdMob = 162,
             FbIlsMob = 163, FbNokMob = 164, FbNzdMob = 165, FbSarMob = 166, FbSekMob = 167, FbSgdMob = 168,
             FbPhpMob = 169, FbMyrMob = 170, FbMxnMob = 171, TrialPay = 200, FacebookNppPayment = 300, AmazonUSD = 400,
             Usd = 500, AppStoreDollarsChina = 2000)

VANTREL_ENUM(DepositFlag, int32_t, Normal = 0, FirstDepositQuest = 2, EarnedAmount = 3, BlackFridaySale = 4,
             FacebookMobilePayment = 5, UnlimitedWeekend = 6, MayHolidays = 7, FacebookMobilePaymentPe = 8,
             JulyThe4th = 9, LaborDay = 10, FacebookGiftCardPayment = 11, FacebookNppPayment = 12)

}
