#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// An alliance's emblem. It consists of three numbers, which are sent and stored as one string.
class AllianceEmblemData : public Object {
public:
    int32_t BackgroundId = -1;
    int32_t LogoId = -1;
    int32_t ColorId = -1;
    int64_t AllianceId = 0;

    /// Returns the emblem as a string, for example "bg:4,img:12,col:0".
    String EmblemString() const;
    /// Reads the numbers from a string like "bg:4,img:12,col:0". Numbers that are missing in the string keep their old
    /// values. Throws if the string is empty.
    void Parse(const String& emblem);
};

/// Shows an alliance's emblem. A tap on the emblem opens the page of the alliance.
class AllianceEmblemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceEmblemContext)
    IntProperty LogoId, BackgroundId, BackgroundMaskId, ColorIndex;
    /// 1 for the alliance of the game's operator, 0 for alliances of players.
    IntProperty AllianceEmblemTypeId;
    /// False if there is no page to open, because the alliance isn't founded yet or belongs to another game world.
    BoolProperty HasPage;
    /// Raised just before the page of the alliance opens.
    Notice<> AllianceInfoOpening;

    void Set(const Ref<AllianceEmblemData>& emblem, const String& allianceName);
    /// Sets the emblem from the string that an `AllianceNote` contains.
    void Set(const String& emblem, int64_t allianceId, const String& allianceName);
    void Clear();
    /// Removes the link to the alliance's page, so that a tap on the emblem does nothing.
    void LeadNowhere();
    void OnOpenAllianceInfo();

private:
    Ref<AllianceEmblemData> _emblem;
};

}
