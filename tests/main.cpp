// The main function of every test program.
#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>

// The sanitizers read these options at the start.
extern "C" const char* __ubsan_default_options() { return "print_stacktrace=1"; }
// The program's windows use this library to talk to the desktop. It never releases the memory of its connection.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1"; }
// The thread sanitizer doesn't see how the standard library counts the references to an exception.
extern "C" const char* __tsan_default_suppressions() { return "race:std::__exception_ptr::exception_ptr::_M_release"; }

/// Selects the language and the time zone, so that texts and dates are the same on every machine.
static void SetLanguageAndTimeZone() {
    const char* language = std::getenv("VANTREL_LANGUAGE");
    setenv("LC_ALL", language && *language ? language : "en_US.UTF-8", 1);
    setenv("TZ", "UTC", 1);
}

int main(int argc, char** argv) {
    SetLanguageAndTimeZone();
    testing::InitGoogleMock(&argc, argv);
    // VANTREL_SOURCE_DIR is a relative path, so that checkouts share their compiled tests.
    if (chdir(VANTREL_CHECKOUT) != 0) {
        std::perror(VANTREL_CHECKOUT);
        return 1;
    }
    int result = RUN_ALL_TESTS();
    // If the tests are divided into several parts, only the first part must contain a matching test.
    const char* part = std::getenv("GTEST_SHARD_INDEX");
    if (testing::UnitTest::GetInstance()->test_to_run_count() == 0 && (!part || std::atoi(part) == 0)) {
        std::fprintf(stderr, "No test matches %s\n", testing::GTEST_FLAG(filter).c_str());
        return 1;
    }
    return result;
}
