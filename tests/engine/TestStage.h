#pragma once

#include <gtest/gtest.h>

#include "async/Loop.h"
#include "engine/Device.h"
#include "engine/documents/Documents.h"
#include "engine/objects/Stage.h"

namespace engine {

// A stage on the virtual clock, with documents given as text.
struct StageTest : testing::Test {
    explicit StageTest(const Assets* assets = nullptr, std::string documents = {})
        : stage({.documents = std::move(documents), .assets = assets, .device = &device}) {}

    // Builds and wakes it; gives the first root.
    Object& Load(const std::string& objects) {
        stage.GetDocuments().Library().Add("test.xml", "<document>" + objects + "</document>");
        Scene& scene = stage.GetDocuments().Build("test.xml", "Test");
        Object& root = *scene.Roots().front();
        scene.Activate();
        return root;
    }

    void RunFrames(int count = 1) {
        for (int i = 0; i < count; ++i) stage.RunFrame();
    }

    async::Loop loop{{.virtualClock = true}};
    NullDevice device;
    Stage stage;
};

}  // namespace engine
