#pragma once

#include "base/Dictionary.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/String.h"

namespace vantrel {

VANTREL_ENUM(DeepLinkTarget, int32_t, Form = 1, Battle = 2, Profile = 3)

VANTREL_ENUM(DeepLinkFormTarget, int32_t, Bank = 1, BlackMarket = 2, News = 3, LastNews = 4, MyLeague = 5, Hospital = 6,
             Events = 7, VipStatus = 8, Mail = 9, Profile = 10, Settings = 11, Battlegrounds = 12, Hamlets = 13,
             Hero = 14, Bunker = 15, DragonStone = 16, Obelisk = 17, MyItems = 18, RankOffence = 19, RankDefence = 20,
             RankRaid = 21, RankBattlegrounds = 22, Construction = 23, TopazVault = 24, CrystalVault = 25,
             SupportForm = 26, GeneralsCenterForm = 27)

/// The parsed content of a link that opens the game, for example which screen to show. Anybody can create such a link,
/// so don't trust its content.
class DeepLinkData : public Object {
public:
    DeepLinkTarget Target = {};  // has an invalid value if the link contains no target
    int32_t FormTarget = 0;      // a `DeepLinkFormTarget` or any other number
    String BattleId;
    String CurrentEmail;
    String NewEmail;
    bool Restart = false;
    bool ClearPassword = false;
    // The advertising campaign that the link belongs to. All fields are null if `UtmSource` is missing.
    String UtmSource;
    String UtmCampaign;
    String UtmMedium;
    String UtmTerm;
    String UtmContent;

    static Ref<DeepLinkData> CreateFromUrlData(const String& url);
    /// Returns the parameters of a URL, with their names in lower case. If a name occurs several times, its values are
    /// joined by commas.
    static Dictionary<String, String> ParseQueryString(const String& text);

private:
    static void CreateCampaignData(DeepLinkData& data, const Dictionary<String, String>& parameters);
};

}
