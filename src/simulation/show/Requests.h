#pragma once

#include <utility>
#include <vector>

namespace simulation {

// What a match asks of the outside waits until somebody takes it. In a run that nobody watches the oldest go.
template <class T>
void AddRequest(std::vector<T>& requests, T request, int most = 4096) {
    if (static_cast<int>(requests.size()) >= most) requests.erase(requests.begin(), requests.begin() + most / 2);
    requests.push_back(std::move(request));
}

}  // namespace simulation
