/*
 * One object holds one colour in one model, along with its channel names and ranges. A caller sets
 * it from RGB, reads values, and may turn these or other numbers of the model back. The
 * constructors of the concrete kinds call their own Init by its full name, so an object is ready
 * at once; a new kind has to do the same.
 */
#pragma once

#include <QString>
#include <QStringList>

#include <vector>

namespace engine {

// Colours in the numbers of other colour models, with the texts that a status bar or dialog shows for them.
// A grey colour has no hue: NoHue stands for it.
class CQXColorSpace
{
public:
    // Far below any real hue from 0 to 360, so a plain comparison tells it apart.
    static constexpr double NoHue = -1e100;

    virtual ~CQXColorSpace() = default;
    // Sets texts and ranges and leaves values alone.
    virtual void Init() = 0;
    virtual void FromRGB(double r, double g, double b) = 0; // 0 to 255
    // Works on the array given, which needs ChannelCount() numbers, and not on the member values.
    virtual void ToRGB(double &r, double &g, double &b, const double values[]) const = 0;
    // out needs room for ChannelCount() numbers; it stays untouched for a channel that does not
    // exist.
    virtual void GetChannelColor(double out[], int channel) const = 0; // shows one channel alone
    // Red sits in bits 16 to 23: 0xff8000 gives 255, 128, 0. Bits above are ignored.
    void SetColor(quint32 packed) { FromRGB(packed >> 16 & 255, packed >> 8 & 255, packed & 255); }

    // Taken from values, whose size has to stay as the constructor set it.
    int ChannelCount() const { return int(values.size()); }
    std::vector<double> values, minimum, maximum;
    QStringList shortNames, labels;
    QString name, description;

protected:
    explicit CQXColorSpace(int channels) : values(channels), minimum(channels), maximum(channels) {}
    // Names, labels and ranges in the order of the channels.
    void describe(const QString &title, const QString &text, const QStringList &shorts, const QStringList &longs,
                  const std::vector<double> &low, const std::vector<double> &high);
    void alone(double out[], int channel) const; // the others 0
};

class QXCS_RGB : public CQXColorSpace
{
public:
    QXCS_RGB() : CQXColorSpace(3) { QXCS_RGB::Init(); }
    void Init() override;
    void FromRGB(double r, double g, double b) override;
    void ToRGB(double &r, double &g, double &b, const double values[]) const override;
    void GetChannelColor(double out[], int channel) const override { alone(out, channel); }
};

// The three kinds of XYZ, luma and chroma: a matrix each way.
class LinearColorSpace : public CQXColorSpace
{
public:
    void FromRGB(double r, double g, double b) override;
    void ToRGB(double &r, double &g, double &b, const double values[]) const override;
    void GetChannelColor(double out[], int channel) const override { alone(out, channel); }

protected:
    using Matrix = double[3][3];
    LinearColorSpace(const Matrix &from, const Matrix &to) : CQXColorSpace(3), m_from(from), m_to(to) {}

private:
    // References, not copies: the matrices have to outlive the object, as constants at namespace
    // scope do.
    const Matrix &m_from, &m_to;
};

class QXCS_XYZ_ITU : public LinearColorSpace
{
public:
    QXCS_XYZ_ITU();
    void Init() override;
};

class QXCS_XYZ_CCIR709 : public LinearColorSpace
{
public:
    QXCS_XYZ_CCIR709();
    void Init() override;
};

class QXCS_XYZ_CCIR601 : public LinearColorSpace
{
public:
    QXCS_XYZ_CCIR601();
    void Init() override;
};

class QXCS_YUV : public LinearColorSpace
{
public:
    QXCS_YUV();
    void Init() override;
    void GetChannelColor(double out[], int channel) const override;
};

// Lightness comes second and saturation third, the other way round than in HSV.
class QXCS_HLS : public CQXColorSpace
{
public:
    QXCS_HLS() : CQXColorSpace(3) { QXCS_HLS::Init(); }
    void Init() override;
    void FromRGB(double r, double g, double b) override;
    void ToRGB(double &r, double &g, double &b, const double values[]) const override;
    void GetChannelColor(double out[], int channel) const override;
};

class QXCS_HSV : public CQXColorSpace
{
public:
    QXCS_HSV() : CQXColorSpace(3) { QXCS_HSV::Init(); }
    void Init() override;
    void FromRGB(double r, double g, double b) override;
    void ToRGB(double &r, double &g, double &b, const double values[]) const override;
    void GetChannelColor(double out[], int channel) const override;
};

// Computes as HSV does; its Init changes only texts.
class QXCS_HSB : public QXCS_HSV
{
public:
    QXCS_HSB() { QXCS_HSB::Init(); }
    void Init() override;
};

class QXCS_CMY : public CQXColorSpace
{
public:
    QXCS_CMY() : CQXColorSpace(3) { QXCS_CMY::Init(); }
    void Init() override;
    void FromRGB(double r, double g, double b) override;
    void ToRGB(double &r, double &g, double &b, const double values[]) const override;
    void GetChannelColor(double out[], int channel) const override { alone(out, channel); }
};

// Four channels here, so arrays made for three are too short.
class QXCS_CMYK : public CQXColorSpace
{
public:
    QXCS_CMYK() : CQXColorSpace(4) { QXCS_CMYK::Init(); }
    void Init() override;
    void FromRGB(double r, double g, double b) override;
    void ToRGB(double &r, double &g, double &b, const double values[]) const override;
    void GetChannelColor(double out[], int channel) const override { alone(out, channel); }
};

} // namespace engine
