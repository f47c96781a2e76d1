#pragma once

#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

/// Makes a text of a property: its value put into a format, in which keys between dollar signs stand for texts in the
/// player's language: "$forms-mine-level$: {0}". Two dollar signs are one.
class TextBinding : public PropertyBinding {
    VANTREL_OBJECT(TextBinding)
    String Format = "{0}";
    /// The value may have square brackets that are no markup.
    bool Escape = false;

    /// The format with its keys replaced. What follows an unclosed dollar sign is dropped.
    static String LocalizeFormat(const String& format);
    static String EscapeString(const String& text);
    /// A format with as many values as there are.
    static String Fill(const String& format, const List<String>& values);

    /// What the player typed. A property that isn't a text stays as it is, and only the view shows it.
    void SetValue(const String& newValue);

protected:
    virtual void ApplyNewValue(const String& newValue) = 0;
    virtual String LocalizedFormat() const { return LocalizeFormat(Format); }
    /// Whether an empty value is put into the format as well.
    virtual bool ApplyFormatForEmptyStrings() const { return true; }
    /// The property's own text, before the format.
    virtual String ReadText() const;
    String GetValue() const;

    /// Set while the property takes what the view shows already.
    bool IgnoreChanges = false;

    void OnChange() override;

private:
    String _notNotifiedValue;
};

}
