// Even noise for each pixel: what thins out does it grain by grain.
float grain()
{
    return fract(52.9829 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711, 0.00584))));
}
