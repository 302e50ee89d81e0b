/*
 * Puts the bytes of a game data file together by hand, so that tests can compare the real writer
 * with it or damage a chosen place. Bytes appends single values, and FileSketch keeps the steps of
 * a file by name. Its Write goes through the plan in order: sections, counts of records, runs of
 * fields, links and the root slot.
 */
#pragma once

#include <cstdint>
#include <cstring>
#include <map>
#include <string>
#include <vector>

#include "loader/Plan.h"

namespace loader {

// The bytes of a file, put together by hand.
class Bytes {
public:
    Bytes& Int(std::int32_t value) { return Raw(&value, 4); }
    Bytes& Float(float value) { return Raw(&value, 4); }
    Bytes& Byte(int value) {
        bytes.push_back(static_cast<std::uint8_t>(value));
        return *this;
    }
    // The length goes into a single byte, so the text may have at most 255 bytes.
    Bytes& Bare(std::string_view text) { return Byte(static_cast<int>(text.size())).Raw(text.data(), text.size()); }
    // A byte of 0 says that a text follows, and Null writes 1 with nothing behind it. This keeps
    // null and "" apart.
    Bytes& String(std::string_view text) { return Byte(0).Bare(text); }
    Bytes& Null() { return Byte(1); }
    Bytes& Raw(const void* data, std::size_t size) {
        bytes.insert(bytes.end(), static_cast<const char*>(data), static_cast<const char*>(data) + size);
        return *this;
    }
    Bytes& operator+=(const Bytes& other) { return Raw(other.bytes.data(), other.bytes.size()); }

    std::vector<std::uint8_t> bytes;
};

// A whole file of which only the named steps hold anything; all others have a count of 0.
struct FileSketch {
    int slots = 1;
    std::map<std::string, Bytes> sections;  // by class, "String" for plain arrays, with "[]", "<>" or "{}" behind it
    std::map<std::string, int> records;
    std::map<std::string, Bytes> runs;  // with start and count in front
    std::map<std::string, Bytes> links;
    int root = 0;

    // Arrays, lists and dictionaries of one class share its name, so the ending is needed to tell
    // them apart.
    static std::string Key(const Plan::Set& set) {
        switch (set.kind) {
            case SetKind::List:
            case SetKind::StringList:
            case SetKind::StoreFilterList: return set.name + "<>";
            case SetKind::Dictionary:
            case SetKind::ModelDictionary: return set.name + "{}";
            default: return set.name + "[]";
        }
    }

    std::vector<std::uint8_t> Write(const Plan& plan = Plan::Fixed()) const {
        Bytes file;
        file.Int(slots);
        const auto add = [&](const std::map<std::string, Bytes>& steps, const std::string& key) {
            if (const auto step = steps.find(key); step != steps.end()) file += step->second;
            else file.Int(0);
        };
        // Slots count from 1 because slot 0 stands for null.
        std::int64_t slot = 1;
        for (const Plan::Set& section : plan.sections) {
            add(sections, Key(section));
            if (const auto step = sections.find(Key(section)); step != sections.end()) {
                std::int32_t count;
                // A section must begin with its count, so it needs at least 4 bytes. The count
                // moves the slots on: after five sections of one collection each, the first record
                // gets slot 6.
                std::memcpy(&count, step->second.bytes.data(), 4);
                slot += count;
            }
        }
        std::map<std::string, std::int64_t> starts;
        for (const Plan::Record& record : plan.records) {
            const auto count = records.find(record.name);
            starts[record.name] = slot;
            file.Int(count == records.end() ? 0 : count->second);
            slot += count == records.end() ? 0 : count->second;
        }
        for (const Plan::Record& record : plan.records) {
            if (const auto run = runs.find(record.name); run != runs.end()) file += run->second;
            else file.Int(static_cast<int>(starts[record.name])).Int(0);
        }
        for (const Plan::Set& link : plan.links) add(links, Key(link));
        file.Int(root);
        return file.bytes;
    }
};

}  // namespace loader
