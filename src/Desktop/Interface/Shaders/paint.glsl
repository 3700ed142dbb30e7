// three.x says what is painted, three.y how many pixels one of a 720 pixel high window measures.

float chance(vec2 cell)
{
    vec3 p = fract(vec3(cell.xyx) * 0.1031);
    p += dot(p, p.yzx + 33.33);
    return fract((p.x + p.y) * p.z);
}

float noise(vec2 at)
{
    vec2 cell = floor(at);
    vec2 f = fract(at);
    f = f * f * (3.0 - 2.0 * f);
    return mix(mix(chance(cell), chance(cell + vec2(1, 0)), f.x), mix(chance(cell + vec2(0, 1)), chance(cell + vec2(1, 1)), f.x), f.y);
}

float shadow()
{
    // one: corner, blur.
    float d = box(point - size * 0.5, size * 0.5, vec4(one.x));
    float near = clamp(0.5 - d / one.y, 0.0, 1.0);
    return near * near * (3.0 - 2.0 * near);
}

// one: dryness, seed, how much is painted, drips. two.x: the share that lies under words.
float brush()
{
    vec2 at = point / three.y;
    vec2 whole = size / three.y;
    float seed = one.y * 37.7;
    float upper = 3.0 + (noise(vec2(at.x / 55.0 + seed, 1.0)) - 0.5) * 6.0 + (noise(vec2(at.x / 9.0, seed)) - 0.5) * 3.0;
    float lower = 3.0 + (noise(vec2(at.x / 55.0 + seed, 9.0)) - 0.5) * 6.0 + (noise(vec2(at.x / 9.0, seed + 5.0)) - 0.5) * 3.0;
    float body = clamp(at.y - upper + 0.5, 0.0, 1.0) * clamp(whole.y - lower - at.y + 0.5, 0.0, 1.0);
    float hair = noise(vec2(seed, at.y * 0.3)) * 0.7 + noise(vec2(seed + 3.0, at.y * 0.9)) * 0.3;
    float ragged = min(mix(30.0, 90.0, one.x) * 0.45, whole.x * 0.12);
    float begin = hair * ragged * 0.45;
    float end = (whole.x - (1.0 - hair) * ragged) * one.z + ragged * (one.z - 1.0);
    body *= clamp((at.x - begin) * 0.7, 0.0, 1.0) * clamp((end - at.x) * 0.7, 0.0, 1.0);

    float along = at.x / whole.x;
    float a = noise(vec2(0.012 * at.x + seed, 0.42 * at.y));
    float b = noise(vec2(0.035 * at.x, 0.95 * at.y + seed));
    float missing = smoothstep(1.0 - 0.9 * one.x, 1.15, along + 0.5 * a + 0.3 * b - 0.4) * smoothstep(0.42, 0.62, 0.55 * a + 0.5 * b);

    // Under words the paint is whole: two.x says up to where.
    missing *= smoothstep(two.x - 0.02, two.x + 0.12, along + 0.06 * (a - 0.5));
    float paint = body * (1.0 - missing);

    for (float i = 0.0; i < one.w; i++)
    {
        float x = whole.x * (0.11 + 0.78 * chance(vec2(i, seed)));
        float length_ = 6.0 + 44.0 * pow(chance(vec2(seed, i)), 2.0);
        float width = 2.0 + 1.6 * chance(vec2(i, seed + 8.0));
        vec2 from = vec2(at.x - x, at.y - clamp(at.y, whole.y - 12.0, whole.y - 6.0 + length_));
        paint = max(paint, clamp(width - length(from) + 0.5, 0.0, 1.0) * step(0.8, one.z));
    }

    return paint;
}

// How far along a rounded frame a point lies, clockwise from the upper left; then the whole way round.
vec2 wayRound(float corner, float radius)
{
    vec2 from = point - size * 0.5, straight = max(size - 2.0 * corner, 0.0), over = abs(from) - straight * 0.5;
    float arc = radius * 1.5707963, half_ = straight.x + straight.y + 2.0 * arc;

    // The lower and the left side are the upper and the right one, seen from the other side.
    bool isSecond = over.x > 0.0 ? from.x < 0.0 : from.y > 0.0;
    vec2 at = isSecond ? -from : from;
    float way = over.x <= 0.0 ? at.x + straight.x * 0.5
        : over.y <= 0.0 ? straight.x + arc + at.y + straight.y * 0.5
        : at.y < 0.0 ? straight.x + radius * atan(over.x, over.y)
        : straight.x + arc + straight.y + radius * atan(over.y, over.x);
    return vec2(way + (isSecond ? half_ : 0.0), 2.0 * half_);
}

// one: corner, width of the frame, time, stones around a circle.
vec4 kerb()
{
    float d = box(point - size * 0.5, size * 0.5, vec4(one.x));
    float ring = clamp(0.5 - d, 0.0, 1.0) * clamp(d + one.y + 0.5, 0.0, 1.0);
    float along;
    float soft;
    if (one.w > 0.0)
    {
        vec2 from = point - size * 0.5;
        along = fract(atan(from.y, from.x) / 6.2831853 * one.w + one.z);
        soft = one.w / (6.2831853 * max(1.0, length(from)));
    }
    else
    {
        vec2 way = wayRound(one.x, max(one.x - one.y * 0.5, 0.0));
        float stone = way.y / max(4.0, floor(way.y / (27.0 * three.y) + 0.5));
        along = fract((way.x - 0.6 * d) / stone - one.z * 0.5);
        soft = 1.1 / stone;
    }

    float white = clamp((0.25 - abs(along - 0.5)) / soft + 0.5, 0.0, 1.0);
    return vec4(mix(vec3(0.07, 0.08, 0.1), vec3(0.98, 0.97, 0.94), white), 1.0) * ring * topColor.a;
}

// one: where it begins, its length, its width; all in turns with the clock from the top.
float ring()
{
    vec2 from = point - size * 0.5;
    float radius = size.x * 0.5 - one.z * 0.5;
    float turn = fract(atan(from.x, -from.y) / 6.2831853 - one.x + 1.0);
    float d = abs(length(from) - radius) - one.z * 0.5;
    if (one.y < 0.9999)
    {
        float middle = (one.x + one.y * 0.5) * 6.2831853;
        vec2 turned = vec2(from.x * cos(middle) + from.y * sin(middle), from.y * cos(middle) - from.x * sin(middle));
        float half_ = one.y * 3.14159265;
        vec2 folded = vec2(abs(turned.x), -turned.y);
        vec2 end = radius * vec2(sin(half_), cos(half_));
        bool isWithin = abs(atan(turned.x, -turned.y)) <= half_;
        d = isWithin ? d : length(folded - end) - one.z * 0.5;
    }

    return clamp(0.5 - d, 0.0, 1.0);
}

// one: grid, where the growth begins, its direction. two: corners.
float dots()
{
    vec2 turned = vec2(point.x + point.y, point.y - point.x) * 0.70710678 / one.x;
    vec2 middle = (floor(turned) + 0.5) * one.x;
    vec2 at = vec2(middle.x - middle.y, middle.x + middle.y) * 0.70710678;
    float height = clamp(one.y + dot(at / size, one.zw), 0.0, 1.0);
    float d = length(fract(turned) - 0.5) * one.x - 0.62 * sqrt(height) * one.x;
    float edge = box(point - size * 0.5, size * 0.5, two);
    return clamp(0.5 - d, 0.0, 1.0) * step(0.002, height) * clamp(0.5 - edge, 0.0, 1.0);
}

// one: size of a flower. Four leaves meet in the middle of each.
float batik()
{
    vec2 at = fract(point / one.x) - 0.5;
    vec2 leaf = abs(at) - 0.25;
    vec2 turned = vec2(leaf.x + leaf.y, leaf.y - leaf.x) * 0.70710678;
    float outer = length(turned / vec2(0.325, 0.155)) - 1.0;
    float soft = 8.0 / one.x;
    float seed = length(turned) - 0.035;
    float edge = box(point - size * 0.5, size * 0.5, two);
    return clamp(-outer / soft, 0.0, 1.0) * clamp(seed * one.x, 0.0, 1.0) * clamp(0.5 - edge, 0.0, 1.0);
}

// one: distance of the lines, place of the margin, how torn the edge is, how much teeth stand out below. two: corners.
vec4 paper()
{
    vec2 at = point / three.y;
    float waver = (noise(vec2(at.x * 0.11, at.y * 0.11)) - 0.5) * 3.2 * one.z + (noise(at * 0.5) - 0.5) * 1.2 * one.z;
    float d = box(point - size * 0.5, size * 0.5 - one.z * 1.2 * three.y, two) + waver * three.y;
    if (one.w > 0.0)
    {
        float tooth = abs(fract(point.x / one.w) - 0.5) * one.w;
        d = max(d, point.y - size.y + tooth);
    }

    vec4 color = mix(topColor, bottomColor, clamp(point.y / size.y, 0.0, 1.0));
    color.rgb *= 1.0 - 0.025 * noise(at * vec2(0.9, 0.35)) - 0.02 * noise(at * 0.02);
    if (one.x > 0.0)
    {
        float line = abs(fract(point.y / one.x) - 0.5) * one.x;
        color.rgb = mix(color.rgb, vec3(0.56, 0.63, 0.70), 0.42 * clamp(three.y * 0.75 - (one.x * 0.5 - line) + 0.5, 0.0, 1.0));
    }

    if (one.y > 0.0)
    {
        color.rgb = mix(color.rgb, vec3(0.86, 0.45, 0.43), 0.6 * clamp(three.y * 0.8 - abs(point.x - one.y) + 0.5, 0.0, 1.0));
    }

    return premultiplied(color) * clamp(0.5 - d, 0.0, 1.0);
}

void main()
{
    int kind = int(three.x + 0.5);
    vec4 color = premultiplied(mix(topColor, bottomColor, clamp(point.y / size.y, 0.0, 1.0)));
    result = (kind == 0 ? color * shadow()
        : kind == 1 ? color * brush()
        : kind == 2 ? kerb()
        : kind == 3 ? color * ring()
        : kind == 4 ? color * dots()
        : kind == 5 ? color * batik()
        : paper()) * inClip();
}
