#pragma once

#include "viewmodel/Context.h"
#include "viewmodel/properties/Property.h"

namespace vantrel {

/// An alliance's emblem: three numbers, which travel as a text.
class AllianceEmblemData : public Object {
public:
    int32_t BackgroundId = -1;
    int32_t LogoId = -1;
    int32_t ColorId = -1;
    int64_t AllianceId = 0;

    /// "bg:4,img:12,col:0"
    String EmblemString() const;
    /// What the text hasn't stays as it is. Throws for an empty one.
    void Parse(const String& emblem);
};

/// An alliance's emblem beside its name. A tap on it shows the alliance.
class AllianceEmblemContext : public SimpleContext {
    VANTREL_OBJECT(AllianceEmblemContext)
    IntProperty LogoId, BackgroundId, BackgroundMaskId, ColorIndex;
    /// 1 for the alliance that isn't led by players.
    IntProperty AllianceEmblemTypeId;
    /// Nobody has one that isn't founded yet, or is in another world.
    BoolProperty HasPage;
    /// Before the alliance is shown.
    Notice<> AllianceInfoOpening;

    void Set(const Ref<AllianceEmblemData>& emblem, const String& allianceName);
    /// Of the text that notes of alliances have.
    void Set(const String& emblem, int64_t allianceId, const String& allianceName);
    void Clear();
    /// From now on it is only a picture.
    void LeadNowhere();
    void OnOpenAllianceInfo();

private:
    Ref<AllianceEmblemData> _emblem;
};

}
