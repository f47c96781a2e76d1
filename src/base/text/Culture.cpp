#include "base/text/Culture.h"

namespace vantrel {

const Culture& Culture::Invariant() {
    static const Culture& culture = [&]() -> const Culture& {
        auto& made = *new Culture;
        made.Name = "";
        made.Numbers = {".", ",", "-"};
        made.Dates = {
            .ShortDate = "MM/dd/yyyy",
            .LongDate = "dddd, dd MMMM yyyy",
            .ShortTime = "HH:mm",
            .LongTime = "HH:mm:ss",
            .FullDateTime = "dddd, dd MMMM yyyy HH:mm:ss",
            .MonthDay = "MMMM dd",
            .YearMonth = "yyyy MMMM",
            .DateSeparator = "/",
            .TimeSeparator = ":",
            .Am = "AM",
            .Pm = "PM",
            .DayNames = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"},
            .ShortDayNames = {"Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"},
            .MonthNames = {"January", "February", "March", "April", "May", "June", "July", "August", "September",
                           "October", "November", "December"},
            .MonthNamesWithDay = {},
            .ShortMonthNames = {"Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"},
        };
        made.Dates.MonthNamesWithDay = made.Dates.MonthNames;
        return made;
    }();
    return culture;
}

}
