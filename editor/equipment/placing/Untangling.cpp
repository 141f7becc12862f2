#include "editor/equipment/placing/Untangling.h"

#include <random>

namespace {

class Untangling
{
public:
    explicit Untangling(QList<RouteChoice> &products) : m_products(products)
    {
        for (const RouteChoice &product : products) {
            m_first.push_back(m_count);
            m_count += size_t(product.options.size());
        }
        m_crossings.resize(m_count * m_count, unknown);
    }
    void Run()
    {
        Settle();
        // What no single change makes better, a few at once may.
        constexpr int tries = 40, changes = 2;
        std::minstd_rand random; // the same each time
        const auto oneOf = [&](qsizetype count) { return qsizetype(random() % size_t(count)); };
        int least = EffortOfAll();
        for (int i = 0; i < tries && !m_products.isEmpty(); ++i) {
            const QList<int> before = GetChosen();
            for (int n = 0; n < changes; ++n) {
                const qsizetype product = oneOf(m_products.size());
                TryOption(product, int(oneOf(m_products[product].options.size())), true);
            }
            Settle();
            if (const int effort = EffortOfAll(); effort < least)
                least = effort;
            else
                SetChosen(before);
        }
    }

private:
    void Settle()
    {
        constexpr int mostRounds = 12;
        for (int round = 0; round < mostRounds && Improve(); ++round) {
        }
    }
    QList<int> GetChosen() const
    {
        QList<int> chosen;
        for (const RouteChoice &product : m_products)
            chosen += product.chosen;
        return chosen;
    }
    void SetChosen(const QList<int> &chosen)
    {
        for (qsizetype i = 0; i < chosen.size(); ++i)
            m_products[i].chosen = chosen[i];
    }
    int CrossingsOf(qsizetype product, qsizetype other) const
    {
        const auto indexOf = [&](qsizetype i) { return m_first[size_t(i)] + size_t(m_products[i].chosen); };
        qint8 &known = m_crossings[indexOf(std::min(product, other)) * m_count + indexOf(std::max(product, other))];
        if (known == unknown)
            known = qint8(CountCrossings(m_products[product].Route(), m_products[other].Route()));
        return known;
    }
    int EffortOfAll() const
    {
        int all = 0; // crossings count for both lines, as they do when one is changed
        for (qsizetype i = 0; i < m_products.size(); ++i)
            all += Effort(i);
        return all;
    }
    int Effort(qsizetype product, qsizetype except = -1) const
    {
        int effort = m_products[product].Route().effort;
        for (qsizetype other = 0; other < m_products.size(); ++other)
            if (other != product && other != except)
                effort += crossingEffort * CrossingsOf(product, other);
        return effort;
    }
    qsizetype TakerOf(int place) const
    {
        for (qsizetype i = 0; i < m_products.size(); ++i)
            if (place >= 0 && m_products[i].Place() == place)
                return i;
        return -1;
    }
    bool Improve()
    {
        bool better = false;
        for (qsizetype i = 0; i < m_products.size(); ++i)
            for (int option = 0; option < m_products[i].options.size(); ++option)
                better |= TryOption(i, option);
        return better;
    }
    bool TryOption(qsizetype product, int option, bool anyway = false)
    {
        RouteChoice &own = m_products[product];
        const int place = own.options[option].place, left = own.Place(), before = own.chosen;
        const qsizetype taker = place == left ? -1 : TakerOf(place);
        if (option == before)
            return false;
        if (taker < 0) {
            const int effort = Effort(product);
            own.chosen = option;
            if (anyway || Effort(product) < effort)
                return true;
            own.chosen = before;
            return false;
        }
        RouteChoice &other = m_products[taker];
        const int otherBefore = other.chosen;
        const auto both = [&] { return Effort(product) + Effort(taker, product); };
        const int effort = both();
        own.chosen = option;
        for (int i = 0; i < other.options.size(); ++i) {
            if (other.options[i].place != left)
                continue;
            other.chosen = i;
            if (anyway || both() < effort)
                return true;
        }
        own.chosen = before;
        other.chosen = otherBefore;
        return false;
    }

    static constexpr qint8 unknown = -1;
    QList<RouteChoice> &m_products;
    std::vector<size_t> m_first; // of all options, by product
    size_t m_count = 0;
    mutable std::vector<qint8> m_crossings; // between any two options, once somebody asked
};

} // namespace

void Untangle(QList<RouteChoice> &products)
{
    constexpr int most = 40; // lines of more cross anyway, and it would take long
    if (products.size() <= most)
        Untangling(products).Run();
}
