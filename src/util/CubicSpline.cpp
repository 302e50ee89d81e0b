/*
 * Fits a cubic to each stretch between neighbouring points, so that slope and curvature agree
 * where two stretches meet. Fit sets up one equation per point with the slopes as unknowns, lets
 * the tridiagonal matrix solve them and turns them into two shape numbers per stretch. Eval and
 * EvalSlope then walk through sorted xs with an index that only moves forward. FitParametric runs
 * two such curves, x and y, over the distance along the points.
 */
#include "util/CubicSpline.h"

#include <fmt/core.h>

#include <cassert>
#include <cmath>

#include "util/Math.h"

namespace util {

// All three diagonals are indexed by row: (2, 1) is A[2] and (1, 2) is C[1].
float TriDiagonalMatrixF::Get(int row, int col) const {
    if (row == col) return B[row];
    return row - col == 1 ? A[row] : col - row == 1 ? C[row] : 0;
}

void TriDiagonalMatrixF::Set(int row, int col, float value) {
    assert(std::abs(row - col) <= 1 && "Only the main, super, and sub diagonals can be set.");
    (row == col ? B : row > col ? A : C)[row] = value;
}

// Elimination downwards, then substitution upwards, in linear time. The matrix stays as it is, for
// the changed upper diagonal goes into c. A pivot of zero would divide by zero; the rows that Fit
// builds from ascending x avoid that, as their diagonal outweighs its neighbours.
std::vector<float> TriDiagonalMatrixF::Solve(std::span<const float> d) const {
    const int n = N();
    assert(n > 0 && static_cast<int>(d.size()) == n && "The input d is not the same size as this matrix.");
    std::vector<float> c(n), result(n);
    c[0] = C[0] / B[0];
    result[0] = d[0] / B[0];
    for (int i = 1; i < n; ++i) {
        const float pivot = B[i] - c[i - 1] * A[i];
        c[i] = C[i] / pivot;
        result[i] = (d[i] - result[i - 1] * A[i]) / pivot;
    }
    for (int i = n - 2; i >= 0; --i) result[i] -= c[i] * result[i + 1];
    return result;
}

CubicSpline::CubicSpline(Floats x, Floats y, float startSlope, float endSlope) {
    Fit(std::move(x), std::move(y), startSlope, endSlope);
}

void CubicSpline::Fit(Floats x, Floats y, float startSlope, float endSlope) {
    // NaN passes, as it marks a free end.
    assert(!std::isinf(startSlope) && !std::isinf(endSlope) && "startSlope and endSlope cannot be infinity.");
    assert(x.size() >= 2 && x.size() == y.size());
    xOrig_ = std::move(x);
    yOrig_ = std::move(y);

    const int n = static_cast<int>(xOrig_.size());
    // The width of the stretch that ends at point i, so i starts at 1.
    const auto dx = [&](int i) { return xOrig_[i] - xOrig_[i - 1]; };
    const auto dy = [&](int i) { return yOrig_[i] - yOrig_[i - 1]; };

    Floats r(n);
    TriDiagonalMatrixF m(n);
    // A free end gets no curvature. For the points (0, 0), (1, 1), (2, 0) with both ends free, the
    // slopes come out as 1.5, 0 and -1.5.
    if (std::isnan(startSlope)) {
        m.C[0] = 1 / dx(1);
        m.B[0] = m.C[0] + m.C[0];
        r[0] = 3 * dy(1) / (dx(1) * dx(1));
    } else {
        // C[0] is still zero, so the row just says that the first slope is the given one.
        m.B[0] = 1;
        r[0] = startSlope;
    }
    // Each inner row demands the same curvature on both sides of point i.
    for (int i = 1; i < n - 1; ++i) {
        m.A[i] = 1 / dx(i);
        m.C[i] = 1 / dx(i + 1);
        m.B[i] = 2 * (m.A[i] + m.C[i]);
        r[i] = 3 * (dy(i) / (dx(i) * dx(i)) + dy(i + 1) / (dx(i + 1) * dx(i + 1)));
    }
    if (std::isnan(endSlope)) {
        m.A[n - 1] = 1 / dx(n - 1);
        m.B[n - 1] = m.A[n - 1] + m.A[n - 1];
        r[n - 1] = 3 * (dy(n - 1) / (dx(n - 1) * dx(n - 1)));
    } else {
        m.B[n - 1] = 1;
        r[n - 1] = endSlope;
    }

    const Floats slopes = m.Solve(r);
    a_.resize(n - 1);
    b_.resize(n - 1);
    for (int i = 1; i < n; ++i) {
        // How far the slopes at both ends stray from the straight line; both are zero if the
        // stretch is straight. In the example above the first stretch gets a = 1 * 1.5 - 1 = 0.5
        // and b = 1 - 1 * 0 = 1.
        a_[i - 1] = dx(i) * slopes[i - 1] - dy(i);
        b_[i - 1] = dy(i) - dx(i) * slopes[i];
    }
}

// Fit leaves at least one stretch, so an empty a_ means that it never ran.
void CubicSpline::CheckAlreadyFitted() const { assert(!a_.empty() && "Fit must be called before you can evaluate."); }

int CubicSpline::GetNextXIndex(int lastIndex, float x) const {
    assert(!(x < xOrig_[lastIndex]) && "The X values to evaluate must be sorted.");
    // The last stretch, not the last point. With points at 0, 1 and 2, x = 1 stays in stretch 0,
    // while 1.5 and 5 both end up in stretch 1.
    const int last = static_cast<int>(xOrig_.size()) - 2;
    while (lastIndex < last && xOrig_[lastIndex + 1] < x) ++lastIndex;
    return lastIndex;
}

float CubicSpline::EvalSpline(float x, int j, bool debug) const {
    const float t = (x - xOrig_[j]) / (xOrig_[j + 1] - xOrig_[j]);
    if (debug) fmt::print("xs = {}, j = {}, t = {}\n", x, j, t);
    // The straight line plus a bend that vanishes at t = 0 and t = 1, so the curve meets its
    // points. With a = 0.5 and b = 1 from above, x = 0.5 gives 0.5 + 0.25 * 0.75 = 0.6875.
    return (1 - t) * yOrig_[j] + t * yOrig_[j + 1] + t * (1 - t) * ((1 - t) * a_[j] + t * b_[j]);
}

CubicSpline::Floats CubicSpline::Eval(std::span<const float> xs, bool debug) const {
    CheckAlreadyFitted();
    Floats result;
    int j = 0;
    for (const float x : xs) {
        j = GetNextXIndex(j, x);
        result.push_back(EvalSpline(x, j, debug));
    }
    return result;
}

CubicSpline::Floats CubicSpline::EvalSlope(std::span<const float> xs, bool debug) const {
    CheckAlreadyFitted();
    Floats result;
    int j = 0;
    for (const float x : xs) {
        j = GetNextXIndex(j, x);
        const float dx = xOrig_[j + 1] - xOrig_[j];
        const float dy = yOrig_[j + 1] - yOrig_[j];
        const float t = (x - xOrig_[j]) / dx;
        if (debug) fmt::print("[{}]: xs = {}, j = {}, t = {}\n", result.size(), x, j, t);
        // The derivative of EvalSpline by t, divided by dx to make it one by x. At t = 0 it comes
        // to (dy + a) / dx, the slope that Fit solved for.
        result.push_back(t * (1 - t) * (b_[j] - a_[j]) / dx +
                         (dy / dx + (1 - 2 * t) * ((1 - t) * a_[j] + t * b_[j]) / dx));
    }
    return result;
}

CubicSpline::Floats CubicSpline::FitAndEval(Floats x, Floats y, std::span<const float> xs, float startSlope,
                                            float endSlope) {
    // Replaces the curve this object held, whereas Compute uses one of its own.
    Fit(std::move(x), std::move(y), startSlope, endSlope);
    return Eval(xs);
}

CubicSpline::Floats CubicSpline::Compute(Floats x, Floats y, std::span<const float> xs, float startSlope,
                                         float endSlope) {
    return CubicSpline(std::move(x), std::move(y), startSlope, endSlope).Eval(xs);
}

void CubicSpline::NormalizeVector(float& dx, float& dy) {
    // One missing part frees both, so that x and y are treated alike at that end.
    if (std::isnan(dx) || std::isnan(dy)) {
        dx = dy = kFree;
        return;
    }
    const float length = Math::Sqrt(dx * dx + dy * dy);
    assert(length > Math::Epsilon && "The input vector is too small to be normalized.");
    dx /= length;
    dy /= length;
}

void CubicSpline::FitParametric(const Floats& x, const Floats& y, int nOutputPoints, Floats& xs, Floats& ys,
                                float firstDx, float firstDy, float lastDx, float lastDy) {
    assert(nOutputPoints > 0);
    // Distance in straight lines from the first point: (0, 0), (3, 4), (3, 10) give 0, 5, 11.
    // Three output points then lie at 0, 5.5 and 11.
    Floats distances(x.size());
    for (std::size_t i = 1; i < x.size(); ++i) {
        const float dx = x[i] - x[i - 1];
        const float dy = y[i] - y[i - 1];
        distances[i] = distances[i - 1] + Math::Sqrt(dx * dx + dy * dy);
    }
    const float step = distances.back() / static_cast<float>(nOutputPoints - 1);
    Floats times(nOutputPoints);
    for (int i = 1; i < nOutputPoints; ++i) times[i] = times[i - 1] + step;

    NormalizeVector(firstDx, firstDy);
    NormalizeVector(lastDx, lastDy);
    // The distances ascend only if no two neighbours coincide, as Fit divides by their
    // differences.
    xs = Compute(distances, x, times, firstDx / step, lastDx / step);
    ys = Compute(distances, y, times, firstDy / step, lastDy / step);
}

}  // namespace util
