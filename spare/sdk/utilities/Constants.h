/*
 * Holds the tags as constant C strings in two groups, without state or functions. A colour tag is
 * "^C" and eight hexadecimal digits; the other tags are names between percent signs.
 */
#pragma once

// Tags in localized texts that code replaces.
namespace Modules::General::HelperClasses::Constants {

/// Sets the colour of the text that follows.
struct TextColorTags {
    // LIGHT_GRAY_SECOND_VERSION and LIGHT_BLUE_SECOND_VERSION share their first six digits with
    // GRAY and BLUE, not with LIGHT_GRAY, and differ in the last two.
    static constexpr const char *GRAY = "^C666666FF", *GREEN = "^C64B804FF", *BLUE = "^C0EB0EAFF",
                                *YELLOW = "^CFFFF00FF", *LIGHT_GRAY = "^CBBBBBBFF", *LIGHT_GREEN = "^C439A04AA",
                                *LIGHT_GRAY_SECOND_VERSION = "^C666666AA", *LIGHT_BLUE_SECOND_VERSION = "^C0EB0EAAA",
                                *PERKS_DESK_GRAY = "^C5778A6FF", *WHITE = "^CFFFFFFFF";
};

struct LocalizationTags {
    static constexpr const char *LINE = "%tag_line%", *COMMA = "%tag_comma%", *USER = "%tag_user%",
                                *TARGET = "%tag_target%", *TYPE = "%tag_type%", *KEY = "%tag_key%",
                                *NUMBER = "%tag_number%", *START_COLOR = "%tag_start_color%",
                                *END_COLOR = "%tag_end_color%";
};

} // namespace Modules::General::HelperClasses::Constants
