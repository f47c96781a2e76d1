#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// An alliance's emblem. It consists of a background shape, a logo and a colour. The server stores their three ids as
/// one string.
class AllianceEmblemData : public Object {
public:
    int32_t BackgroundId = -1;
    int32_t LogoId = -1;
    int32_t ColorId = -1;
    int64_t AllianceId = 0;

    /// Returns the emblem as a string. For example, "bg:4,img:12,col:0" means background 4, logo 12 and colour 0.
    String EmblemString() const;
    /// Reads the ids of the background, the logo and the colour from a string like "bg:4,img:12,col:0". If the string
    /// contains fewer than three numbers, the other ids don't change. Throws if the string is empty.
    void Parse(const String& emblem);
};

/// Shows an alliance's emblem. A tap on the emblem opens the page of the alliance.
class AllianceEmblemContext : public Context {
    VANTREL_OBJECT(AllianceEmblemContext)
    IntProperty LogoId, BackgroundId, BackgroundMaskId, ColorIndex;
    /// 1 for the alliance of the game's operator, whose emblem gets an additional mark. 0 for alliances of players.
    IntProperty AllianceEmblemTypeId;
    /// False if there is no page to open, because the alliance isn't founded yet or belongs to another game world, or
    /// because the page is already open.
    BoolProperty HasPage;
    /// Raised just before the page of the alliance opens. A popup that contains the emblem should close then, because
    /// the page opens below popups.
    Notice<> AllianceInfoOpening;

    void Set(const Ref<AllianceEmblemData>& emblem, const String& allianceName);
    /// Shows the emblem of the alliance `allianceId`. `emblem` is a string like "bg:4,img:12,col:0", or empty if the
    /// alliance has never chosen an emblem.
    void Set(const String& emblem, int64_t allianceId, const String& allianceName);
    void Clear();
    /// Removes the link to the alliance's page, so that a tap on the emblem does nothing.
    void LeadNowhere();
    void OnOpenAllianceInfo();

private:
    Ref<AllianceEmblemData> _emblem;
};

}
