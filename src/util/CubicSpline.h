#pragma once

#include <limits>
#include <span>
#include <vector>

namespace util {

// A square matrix that is zero but for three diagonals.
struct TriDiagonalMatrixF {
    explicit TriDiagonalMatrixF(int n) : A(n), B(n), C(n) {}

    std::vector<float> A;  // A[row] stands left of the main diagonal; the first is not used
    std::vector<float> B;  // the main diagonal
    std::vector<float> C;  // C[row] stands right of it; the last is not used

    int N() const { return static_cast<int>(A.size()); }
    float Get(int row, int col) const;
    void Set(int row, int col, float value);

    // The x of (this) x = d, without pivoting.
    std::vector<float> Solve(std::span<const float> d) const;
};

// A smooth curve through points of ascending x.
class CubicSpline {
public:
    using Floats = std::vector<float>;
    static constexpr float kFree = std::numeric_limits<float>::quiet_NaN();  // an end whose slope nobody fixes

    CubicSpline() = default;
    CubicSpline(Floats x, Floats y, float startSlope = kFree, float endSlope = kFree);

    void Fit(Floats x, Floats y, float startSlope = kFree, float endSlope = kFree);
    // The xs must ascend. Beyond the last point the last stretch goes on.
    Floats Eval(std::span<const float> xs, bool debug = false) const;
    Floats EvalSlope(std::span<const float> xs, bool debug = false) const;
    Floats FitAndEval(Floats x, Floats y, std::span<const float> xs, float startSlope = kFree, float endSlope = kFree);
    static Floats Compute(Floats x, Floats y, std::span<const float> xs, float startSlope = kFree,
                          float endSlope = kFree);

    // Points at even distances along the curve through (x, y), in which no two neighbours may be the same.
    static void FitParametric(const Floats& x, const Floats& y, int nOutputPoints, Floats& xs, Floats& ys,
                              float firstDx = kFree, float firstDy = kFree, float lastDx = kFree, float lastDy = kFree);
    static void NormalizeVector(float& dx, float& dy);

private:
    void CheckAlreadyFitted() const;
    // The stretch that x lies in, looked for from the last one on.
    int GetNextXIndex(int lastIndex, float x) const;
    float EvalSpline(float x, int j, bool debug) const;  // by the cubic of stretch j

    Floats a_, b_;  // the shape of each stretch
    Floats xOrig_, yOrig_;
};

}  // namespace util
