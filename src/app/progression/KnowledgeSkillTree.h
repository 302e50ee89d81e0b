#pragma once

#include <string>

#include "app/Names.h"

// The open books of the library: a tree for each set of knowledge.
namespace app {

class UiScreen;

void OpenKnowledgeTree(UiScreen& from, Text set);
std::string CompletedText(Text set);  // "3/12"

}  // namespace app
