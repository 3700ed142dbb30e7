uniform sampler2D picture;

// two: the part of the picture.
void main()
{
    result = texture(picture, two.xy + point / size * two.zw);
}
