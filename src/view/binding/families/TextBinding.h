#pragma once

#include "view/binding/common/ChoiceBindings.h"

namespace vantrel {

/// Shows a property as text. The format can contain keys of translated texts between dollar signs, such as
/// "$forms-mine-level$: {0}". For a dollar sign, write two.
class TextBinding : public PropertyBinding {
    VANTREL_OBJECT(TextBinding)
    String Format = "{0}";
    /// If true, square brackets in the value aren't read as markup.
    bool Escape = false;

    /// Replaces each `$key$` in the format by its text in the player's language. If the second dollar sign of a key is
    /// missing, the result ends before the first one. "$$" stands for a dollar sign. Without a format, returns "{0}",
    /// which shows only the value.
    static String LocalizeFormat(const String& format);
    static String EscapeString(const String& text);
    /// Replaces "{0}", "{1}" and so on in the format by the values.
    static String Fill(const String& format, const List<String>& values);

    /// Call this when the player has entered a text. Sets the property if it is a text. Otherwise only the view
    /// changes.
    void SetValue(const String& newValue);

protected:
    virtual void ApplyNewValue(const String& newValue) = 0;
    virtual String LocalizedFormat() const { return LocalizeFormat(Format); }
    /// If this returns false, an empty value is shown without the format. For example, the format `icon_{0}` would turn
    /// an empty value into `icon_`, which isn't the name of a picture.
    virtual bool ApplyFormatForEmptyStrings() const { return true; }
    /// The value of the property without the format.
    virtual String ReadText() const;
    String GetValue() const;

    /// True while the binding writes the view's text to the property. This change of the property doesn't update the
    /// view.
    bool IgnoreChanges = false;

    void OnChange() override;

private:
    String _unstoredText;  // a text that the player has entered but the property can't store; null if there is none
};

}
