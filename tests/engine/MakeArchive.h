#pragma once

#include <zip.h>

#include <map>
#include <string>

namespace vantrel {

/// Returns a zip archive with these files. The content bundles of the game are such archives.
inline std::string MakeArchive(const std::map<std::string, std::string>& files) {
    auto* source = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    zip_source_keep(source);
    auto* zip = zip_open_from_source(source, ZIP_TRUNCATE, nullptr);
    for (const auto& [name, text] : files)
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, text.data(), text.size(), 0), 0);
    zip_close(zip);
    zip_stat_t status;
    zip_source_open(source);
    zip_source_stat(source, &status);
    std::string archive(status.size, '\0');
    zip_source_read(source, archive.data(), archive.size());
    zip_source_close(source);
    zip_source_free(source);
    return archive;
}

}
