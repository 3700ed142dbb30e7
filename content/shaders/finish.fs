// The last pass: smooth edges, drawn lines, glow, grading. The words SMOOTH and GRADED switch them on; FIGHT darkens what lies behind fighters,
// and NEAR mends the lines of faces close up.
in vec2 place;
uniform sampler2D picture;
uniform sampler2D glow;
uniform vec2 one;                // size of a pixel of the picture
uniform vec2 drawn;              // how much of its sides is drawn into
uniform vec4 grading;            // saturation, contrast, strength of the glow, and how much is sharpened what enlarging softens
#ifdef FIGHT
uniform sampler2D depth;
uniform vec2 lens;               // from depth to metres
uniform vec4 darkness;           // how much at most, from how many metres, to how many, and how much more in the corners
#endif
#include "lines.glsl"
out vec4 color;

// Of numbers that aren't negative. A processor compares whole ones in a third of the steps, and their order is the same.
float lesser(float a, float b)
{
    return intBitsToFloat(min(floatBitsToInt(a), floatBitsToInt(b)));
}

float greater(float a, float b)
{
    return intBitsToFloat(max(floatBitsToInt(a), floatBitsToInt(b)));
}

float brightness(vec3 c)
{
    return dot(c, vec3(0.30, 0.59, 0.11));
}

// How far a sum of pieces is from whole turns: 0 where they lie in one plane.
float bent(float sum)
{
    return abs(sum - floor(sum + 0.5));
}

// How much of a drawn line lies here: where two flat pieces meet, or one ends before another.
float lineAt(ivec2 at)
{
    float m = texelFetch(picture, at, 0).a / pieces, a = texelFetchOffset(picture, at, 0, ivec2(-1, -1)).a / pieces, b = texelFetchOffset(picture, at, 0, ivec2(1, -1)).a / pieces;
    float c = texelFetchOffset(picture, at, 0, ivec2(-1, 1)).a / pieces, d = texelFetchOffset(picture, at, 0, ivec2(1, 1)).a / pieces;
    float least = lesser(m, lesser(lesser(a, b), lesser(c, d))), most = greater(m, greater(greater(a, b), greater(c, d)));
    vec2 across = clamp(vec2(bent(a + d - 2.0 * m), bent(b + c - 2.0 * m)) * 9.0 - 0.4, 0.0, 1.0);
    float line = min(0.6 * (across.x + across.y), 1.0) * step(0.01 / pieces, least) * step(most, 0.44 / pieces);

    // Ledges and pipes of a few pixels are thicker here and thinner there, and lines around them would be dashes: the
    // thinner, the weaker. Where one, two or three pixels are left out, those before and behind them lie in one plane again.
    // Beside three of them that isn't looked for: reading another pixel on each side costs more than it shows.
    bool isRising = across.x >= across.y;
    ivec2 way = isRising ? ivec2(1, 1) : ivec2(-1, 1);
    vec3 p = vec3(isRising ? a : b, vec2(texelFetch(picture, at - 2 * way, 0).a, texelFetch(picture, at - 3 * way, 0).a) / pieces);
    vec3 q = vec3(isRising ? d : c, vec2(texelFetch(picture, at + 2 * way, 0).a, texelFetch(picture, at + 3 * way, 0).a) / pieces);
    float before = max(0.16 - bent(p.y + m - 2.0 * p.x), 0.0), behind = max(0.16 - bent(q.y + m - 2.0 * q.x), 0.0);
    float one = min(min(bent(2.0 * p.y - 3.0 * p.x + q.x), bent(2.0 * q.y - 3.0 * q.x + p.x)), min(bent(p.y + 2.0 * q.x - 3.0 * m) + before, bent(q.y + 2.0 * p.x - 3.0 * m) + behind));
    float two = min(min(bent(4.0 * q.x - 3.0 * q.y - p.y), bent(4.0 * p.x - 3.0 * p.y - q.y)), min(bent(4.0 * m - 3.0 * q.x - p.z) + before, bent(4.0 * m - 3.0 * p.x - q.z) + behind));
    float three = min(bent(5.0 * q.x - 4.0 * q.y - p.z), bent(5.0 * p.x - 4.0 * p.y - q.z));
    vec2 apart = clamp(vec2(min(one, two - 0.022), min(three, bent(5.0 * q.y - 4.0 * q.z - p.y)) - 0.03) * 9.0 - 0.4, 0.0, 1.0);
    return line * min(0.2 + 0.8 * apart.x, 0.4 + 0.6 * apart.y);
}

#ifdef SMOOTH
// Looks for an edge among the four corners around a pixel and mixes along it. Reading and counting the same for every
// pixel is quicker here than any test that leaves some of it out.
vec3 smoothed(ivec2 at)
{
    vec3 own = texelFetch(picture, at, 0).rgb;
    float a = brightness(texelFetchOffset(picture, at, 0, ivec2(-1, -1)).rgb);
    float b = brightness(texelFetchOffset(picture, at, 0, ivec2(1, -1)).rgb);
    float c = brightness(texelFetchOffset(picture, at, 0, ivec2(-1, 1)).rgb);
    float d = brightness(texelFetchOffset(picture, at, 0, ivec2(1, 1)).rgb);
    float m = brightness(own);
    float around = lesser(lesser(a, b), lesser(c, d)), least = lesser(m, around);
    float most = greater(m, greater(greater(a, b), greater(c, d)));
    vec2 along = vec2((a + b) - (c + d), (a + c) - (b + d));
    float weak = max((a + b + c + d) * 0.03, 0.008);
    along = abs(along) * (0.25 / (min(abs(along.x), abs(along.y)) + weak));

    // Only along the side that it follows more: four whole pixels are read in half the time of two places between pixels.
    float far = greater(along.x, along.y) + 0.5 * lesser(along.x, along.y);
    ivec2 way = along.x > along.y ? ivec2(1, 0) : ivec2(0, 1);
    vec3 next = 0.5 * (texelFetch(picture, at + way, 0).rgb + texelFetch(picture, at - way, 0).rgb);
    vec3 last = 0.5 * (texelFetch(picture, at + 2 * way, 0).rgb + texelFetch(picture, at - 2 * way, 0).rgb);
    vec3 mixed = mix(mix(own, next, min(far, 1.0)), last, clamp(far - 1.0, 0.0, 0.5));

#ifdef NEAR
    // Where a line is thinner than a pixel it breaks into dots: one that goes on in no direction is none.
    vec3 up = texelFetchOffset(picture, at, 0, ivec2(0, 1)).rgb, down = texelFetchOffset(picture, at, 0, ivec2(0, -1)).rgb;
    vec3 left = texelFetchOffset(picture, at, 0, ivec2(-1, 0)).rgb, right = texelFetchOffset(picture, at, 0, ivec2(1, 0)).rgb;
    float halfway = 0.5 * (m + around);
    float goesOn = step(brightness(up), halfway) + step(brightness(down), halfway) + step(brightness(left), halfway) + step(brightness(right), halfway);
    if (m < around * 0.7 && goesOn < 2.0)
        return mix(0.25 * (up + down + left + right), own, 0.35 * goesOn);
#endif

    float sharper = clamp(grading.w * (m - 0.25 * (a + b + c + d)), -0.08, 0.08);

    // A thin dark line stays whole: its sides would break it into dots.
    return sharper + (most - least < max(0.04, most * 0.11) || m < around * 0.7 ? own : mixed);
}
#endif

void main()
{
    ivec2 at = clamp(ivec2(place * (drawn / one)), ivec2(2), ivec2(drawn / one + 0.5) - 3);
#ifdef SMOOTH
    vec3 c = smoothed(at);
#else
    vec3 c = texture(picture, place * drawn).rgb;
#endif
    c = mix(c, c * c * 0.34 + vec3(0.03, 0.02, 0.035), 0.8 * lineAt(at));
#ifdef GRADED
    vec3 shine = min(texture(glow, place).rgb * grading.z, 1.0);
    c = 1.0 - (1.0 - min(c, 1.0)) * (1.0 - shine);
    c = max(mix(vec3(brightness(c)), c, grading.x), 0.0);
    c = mix(c, c * c * (3.0 - 2.0 * c), 3.5 * (grading.y - 1.0));
    c = c * vec3(1.02, 1.0, 0.975) + vec3(0.004, 0.006, 0.018) * (1.0 - c);
    vec2 off = place - 0.5;
#ifdef FIGHT
    c *= 1.0 - darkness.x * smoothstep(darkness.y, darkness.z, lens.y / (texelFetch(depth, at, 0).r * 2.0 - 1.0 - lens.x));
    c *= 1.0 - (0.42 + darkness.w) * dot(off, off);
#else
    c *= 1.0 - 0.42 * dot(off, off);
#endif
    // Soft skies would show bands in 8 bits a colour.
    c += (fract(52.9829 * fract(dot(gl_FragCoord.xy, vec2(0.06711, 0.00584)))) - 0.5) / 255.0;
#endif
    color = vec4(c, 1.0);
}
