#include "linalg/factor/inverse_iteration.hpp"

#include <algorithm>
#include <cmath>

#include "frame/machine.hpp"
#include "linalg/factor/working_scale.hpp"
#include "linalg/kernels/vectors.hpp"
#include "random/generator.hpp"
#include "random/uniform_interval.hpp"

namespace xel {
namespace {

constexpr double ulp = 2.0 * precision;

// Finds the vectors of one block of the matrix, and keeps them orthogonal to those that it has found.
class BlockIteration {
public:
    BlockIteration(Integer first, Integer size, const double* d, const double* e, const MatrixView<double>& z,
                   double* x, const TridiagonalLu& lu)
        : n_(size), d_(d + first), e_(e + first), z_(z.from(first, 0)), x_(x), lu_(lu)
    {
        lu_.n = size;
        scale_ = working_scale(std::max(extremes(n_, d_).largest, extremes(n_ - 1, e_).largest));
        for (Integer i = 0; i < n_; ++i) {
            const double left = i > 0 ? std::fabs(e_[i - 1] * scale_) : 0.0;
            const double right = i < n_ - 1 ? std::fabs(e_[i] * scale_) : 0.0;
            norm_ = std::max(norm_, std::fabs(d_[i] * scale_) + left + right);
        }
    }

    // Finds the vector of column j; false when it did not converge.
    bool find(Integer j, double eigenvalue)
    {
        eigenvalue *= scale_;
        const bool first_one = group_ < 0;
        // Had a multiple eigenvalue the same shift again, its first vector could outgrow the others by so much that
        // nothing is left of them.
        const double least_distance = ulp * std::max(10.0 * std::fabs(eigenvalue), norm_);
        if (!first_one && eigenvalue - last_shift_ < least_distance) eigenvalue = last_shift_ + least_distance;
        // Vectors whose eigenvalues are close must be made orthogonal.
        if (first_one || std::fabs(eigenvalue - last_shift_) > 0.001 * norm_) group_ = j;
        last_shift_ = eigenvalue;

        start(eigenvalue);
        const double perturbation = lu_.suitable_perturbation();
        const double enough = std::sqrt(0.1 / n_);
        Integer grown = 0;
        // Two more iterations follow the first one that lets the vector grow enough.
        for (Integer iteration = 0; iteration < 5 && grown < 3; ++iteration) {
            const double size = absolute_sum(n_, x_);
            scale(n_, n_ * norm_ * std::max(ulp, std::fabs(lu_.diagonal[n_ - 1])) / size, x_);
            lu_.solve(TridiagonalLu::whole, perturbation, x_);
            for (Integer k = group_; k < j; ++k) {
                const Strided<double> other(&z_(0, k), z_.down);
                axpy(n_, -dot(n_, x_, other), other, x_);
            }
            if (!(std::fabs(x_[index_of_largest(n_, x_)]) < enough)) ++grown;
        }
        store(j);
        return grown == 3;
    }

private:
    void start(double eigenvalue)
    {
        random::Generator& generator = random::this_thread_generator();
        const random::UniformInterval interval(-1.0, 1.0);
        for (Integer i = 0; i < n_; ++i) x_[i] = interval.at(generator.next());

        for (Integer i = 0; i < n_; ++i) lu_.diagonal[i] = d_[i] * scale_;
        for (Integer i = 1; i < n_; ++i) lu_.above[i] = lu_.multiplier[i] = e_[i - 1] * scale_;
        lu_.factorise(eigenvalue, 0.0);
    }
    void store(Integer j)
    {
        const double length = norm(n_, x_), largest = x_[index_of_largest(n_, x_)];
        scale(n_, (largest < 0.0 ? -1.0 : 1.0) / length, x_);
        copy(n_, x_, Strided<double>(&z_(0, j), z_.down));
    }

    Integer n_;
    const double *d_, *e_;
    MatrixView<double> z_;
    double* x_;
    TridiagonalLu lu_;
    double scale_;  // of the matrix and its eigenvalues
    double norm_ = 0.0, last_shift_ = 0.0;
    Integer group_ = -1;  // the first column of the close eigenvalues
};

}  // namespace

Integer iterate_inversely(Integer n, const double d[], const double e[], const EigenvaluesOfBlocks& eigenvalues,
                          const MatrixView<double>& z, double iterate[], const TridiagonalLu& lu, Integer failures[])
{
    Integer failed = 0;
    for_each_element(n, eigenvalues.count, z, [](double& element) { element = 0.0; });
    for (Integer j = 0; j < eigenvalues.count;) {
        const Integer block = eigenvalues.block[j];
        const Integer first = block == 1 ? 0 : eigenvalues.end_of_block[block - 2];
        const Integer size = eigenvalues.end_of_block[block - 1] - first;
        BlockIteration iteration(first, size, d, e, z, iterate, lu);
        for (; j < eigenvalues.count && eigenvalues.block[j] == block; ++j) {
            if (size == 1) z(first, j) = 1.0;
            else if (!iteration.find(j, eigenvalues.value[j])) failures[failed++] = j + 1;
        }
    }
    return failed;
}

}  // namespace xel
