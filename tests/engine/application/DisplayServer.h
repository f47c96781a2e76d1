#pragma once

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "engine/application/GameWindow.h"
#include "support/TestFolder.h"

namespace vantrel {

/// A display in memory for the windows of this program. The test controls its mouse and keyboard.
class DisplayServer {
public:
    DisplayServer(int width, int height) {
        int ends[2];
        if (pipe2(ends, O_CLOEXEC)) throw std::runtime_error("pipe2");
        // The display server selects a free number. When it is ready, it writes this number to the pipe.
        const auto size = std::to_string(width) + "x" + std::to_string(height) + "x24";
        const std::string folder(_folder.Path().View());
        // Without "-noreset", it restarts after the last window has closed, and the next window could fail to open.
        const char* const arguments[] = {"Xvfb",   "-displayfd",   "3",         "-screen", "0",        size.c_str(),
                                         "-fbdir", folder.c_str(), "-nolisten", "tcp",     "-noreset", nullptr};
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[1], 3);
        posix_spawn_file_actions_addopen(&actions, 2, "/dev/null", O_WRONLY, 0);
        const int error =
            posix_spawnp(&_process, arguments[0], &actions, nullptr, const_cast<char* const*>(arguments), environ);
        posix_spawn_file_actions_destroy(&actions);
        close(ends[1]);
        std::string number;
        for (char next; !error && read(ends[0], &next, 1) == 1 && next != '\n';) number += next;
        close(ends[0]);
        if (number.empty()) throw std::runtime_error("Xvfb doesn't run");
        setenv("DISPLAY", (":" + number).c_str(), 1);
        setenv("SDL_VIDEODRIVER", "x11", 1);
    }
    ~DisplayServer() {
        GameWindow::Close();  // The window would end the program if its display was missing.
        kill(_process, SIGTERM);
        waitpid(_process, nullptr, 0);
        unsetenv("DISPLAY");
        unsetenv("SDL_VIDEODRIVER");
    }
    DisplayServer(const DisplayServer&) = delete;
    DisplayServer& operator=(const DisplayServer&) = delete;

    /// Runs actions of the mouse or the keyboard, such as "mousemove 10 20 click 1".
    void Do(const std::string& actions) const {
        if (std::system(("xdotool " + actions).c_str())) throw std::runtime_error("xdotool " + actions);
    }
    /// Waits until the condition is true, because the display server needs some time. Returns false after 10 seconds.
    template <class Condition>
    bool WaitUntil(const Condition& condition) const {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return true;
    }

    /// Returns the pixels of the display as red << 16 | green << 8 | blue, starting in the upper left corner.
    std::vector<uint32_t> Picture() const {
        std::ifstream file(std::string(_folder.Path().View()) + "/Xvfb_screen0", std::ios::binary);
        const std::string data{std::istreambuf_iterator<char>(file), {}};
        // The file is a window dump. It contains a header of big-endian numbers, a colour table and the pixels.
        const auto number = [&](size_t index) {
            uint32_t value;
            std::memcpy(&value, data.data() + index * 4, 4);
            return __builtin_bswap32(value);
        };
        std::vector<uint32_t> pixels(size_t{number(4)} * number(5));
        std::memcpy(pixels.data(), data.data() + number(0) + number(19) * 12, pixels.size() * 4);
        for (auto& pixel : pixels) pixel &= 0xffffff;
        return pixels;
    }

private:
    const TestFolder _folder;
    pid_t _process = 0;
};

}
